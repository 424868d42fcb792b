import type { Sku, SpecGroup } from '@/api/records'
import { newGroup, newSku, type FormSku, type GoodsForm, type VariantGroup } from './record'

export const MOST_GROUPS = 3

/** A SKU is the same one as long as it has the same values, in whatever order. */
export const skuKey = (valueIds: readonly number[]): string => valueIds.toSorted((a, b) => a - b).join(',')

/** What the service holds of it. */
export function storedSku({ stored, enableMultiSpec }: GoodsForm, sku: FormSku): Sku | undefined {
  if (!enableMultiSpec) return stored?.skus[0]
  const key = skuKey(sku.valueIds)
  return stored?.skus.find(({ specValueIds }) => skuKey(specValueIds ?? []) === key)
}

export const findSpec = (specs: readonly SpecGroup[], specId: number) => specs.find(({ id }) => id === specId)

/** A value's own text; empty when the shop's list lacks it. */
export const valueName = (specs: readonly SpecGroup[], specId: number, valueId: number): string =>
  findSpec(specs, specId)?.values.find(({ id }) => id === valueId)?.value ?? ''

/** Groups without values multiply nothing. */
export const activeGroups = (groups: readonly VariantGroup[]): VariantGroup[] =>
  groups.filter(({ specId, valueIds }) => specId > 0 && valueIds.length > 0)

/** One value of each group, the last group's changing fastest. */
export function combineValues(groups: readonly VariantGroup[]): number[][] {
  const active = activeGroups(groups)
  if (!active.length) return []
  return active.reduce<number[][]>(
    (rows, { valueIds }) => rows.flatMap((row) => valueIds.map((id) => [...row, id])),
    [[]],
  )
}

/** What the SKU is called, as in "红-XL". */
export const skuText = (
  { valueIds }: Pick<FormSku, 'valueIds'>,
  groups: readonly VariantGroup[],
  specs: readonly SpecGroup[],
): string => skuLabels(valueIds, groups, specs).join('-')

export function skuLabels(
  valueIds: readonly number[],
  groups: readonly VariantGroup[],
  specs: readonly SpecGroup[],
): string[] {
  const active = activeGroups(groups)
  return valueIds.map((id, at) => valueName(specs, active[at]?.specId ?? 0, id) || `值${id}`)
}

/** The goods' SKUs after a change of its groups: those that remain keep all they have. */
export function rebuildSkus(form: GoodsForm) {
  const known = new Map(form.variants.map((sku) => [skuKey(sku.valueIds), sku]))
  form.variants = combineValues(form.groups).map((valueIds) => {
    const sku = known.get(skuKey(valueIds))
    return sku ? Object.assign(sku, { valueIds }) : newSku(valueIds)
  })
}

/**
 * Whether two combinations would read alike, as "红-黑" of a colour and of two. Stored goods that have them stay
 * as they are.
 */
export function hasEqualTexts(
  form: GoodsForm,
  groups: readonly VariantGroup[],
  specs: readonly SpecGroup[],
): boolean {
  const stored = new Set((form.stored?.skus ?? []).map(({ specValueIds }) => skuKey(specValueIds)))
  /** Whether all SKUs that read so are stored. */
  const seen = new Map<string, boolean>()
  for (const valueIds of combineValues(groups)) {
    const text = skuText({ valueIds }, groups, specs)
    const isStored = stored.has(skuKey(valueIds))
    if (seen.has(text) && !(isStored && seen.get(text))) return true
    seen.set(text, isStored)
  }
  return false
}

export function switchMultiSpec(form: GoodsForm, isOn: boolean) {
  form.enableMultiSpec = isOn
  if (isOn && !form.groups.length) form.groups = [newGroup()]
}

export const specSummary = (groups: readonly VariantGroup[]): string => {
  const { length } = activeGroups(groups)
  return length ? `${length}个规格` : ''
}

/** Another list of values: what was chosen from the one before is gone. */
export const chooseSpec = (group: VariantGroup, specId: number) =>
  Object.assign(group, { specId, valueIds: [], images: {} })

/** One group at most has pictures. */
export function switchPictures(groups: readonly VariantGroup[], group: VariantGroup) {
  const isOn = !group.hasImage
  for (const other of groups) other.hasImage = other === group && isOn
}
