import type {
  Flag,
  PackageBody,
  PackageItem,
  PackageView,
  PricedUnit,
  PriceLevel,
  TierPrices,
} from '@/api/records'
import { mergeChanges } from '@/utils/merge-changes'
import { unitOfLine } from './prices'

/** One SKU that the package is made of; there is one line for each. */
export interface PackageLine extends Omit<PackageItem, 'quantity' | 'sort'> {
  /** In the line's own unit. */
  qty: number
  image: string
  specTags: string[]
  /** Those of its SKU; empty as long as that isn't known. */
  units: PricedUnit[]
}

export interface PackageForm {
  /** 0 for a new one, copies too. */
  id: number
  /** As it was opened; null for a new one. */
  stored: Partial<PackageView> | null
  status: Flag
  name: string
  barcode: string
  image: string
  remark: string
  categoryId: number
  unitId: number
  /** By price level, those that are switched off as well: they go back as they came. */
  tierPrices: TierPrices
  lines: PackageLine[]
  /** The lines have changed: the prices follow as soon as it is known what the parts cost. */
  arePricesDue: boolean
  /** Levels that somebody has priced himself since then: the others still follow. */
  pricedLevels: number[]
}

export const newPackageForm = (): PackageForm => ({
  id: 0,
  stored: null,
  status: 1,
  name: '',
  barcode: '',
  image: '',
  remark: '',
  categoryId: 0,
  unitId: 0,
  tierPrices: {},
  lines: [],
  arePricesDue: false,
  pricedLevels: [],
})

/** Values joined by any of the usual marks. */
export const splitSpecTags = (spec: string): string[] =>
  spec
    .split(/[-/,，、]/)
    .map((tag) => tag.trim())
    .filter(Boolean)

const readLine = (item: Partial<PackageItem>): PackageLine => ({
  goodsId: item.goodsId ?? 0,
  skuId: item.skuId ?? 0,
  goodsName: item.goodsName ?? '',
  goodsSpec: item.goodsSpec ?? '',
  goodsCode: item.goodsCode ?? '',
  goodsBarcode: item.goodsBarcode ?? '',
  unitId: item.unitId ?? 0,
  unitName: item.unitName ?? '',
  qty: (item.quantity ?? 0) > 0 ? item.quantity! : 1,
  purchasePrice: item.purchasePrice ?? 0,
  remark: item.remark ?? '',
  image: '',
  specTags: splitSpecTags(item.goodsSpec ?? ''),
  units: [],
})

/** What a stored part says nothing about is as its goods have it. */
export function completeLine(line: PackageLine) {
  const unit = unitOfLine(line)
  line.goodsCode ||= unit?.code ?? ''
  line.goodsBarcode ||= unit?.barcode ?? ''
  line.unitName ||= unit?.unitName ?? ''
  line.purchasePrice ||= unit?.purchasePrice ?? 0
}

/** A copy begins as the package stands, prices and barcode included, and is saved as a new one. */
export const readPackage = (record: Partial<PackageView>, isCopy = false): PackageForm => ({
  id: isCopy ? 0 : (record.id ?? 0),
  stored: isCopy ? null : record,
  status: !isCopy && record.status === 0 ? 0 : 1,
  name: record.name ?? '',
  barcode: record.barcode ?? '',
  image: record.image ?? '',
  remark: record.remark ?? '',
  categoryId: record.categoryId ?? 0,
  unitId: record.unitId ?? 0,
  tierPrices: { ...record.tierPrices },
  lines: (record.items ?? []).map(readLine),
  arePricesDue: false,
  pricedLevels: [],
})

/** What keeps the package from being saved; empty when nothing does. */
export function findProblem({ name, unitId, lines }: PackageForm): string {
  if (!name.trim()) return '请输入套餐名称'
  if (!unitId) return '请选择套餐单位'
  return lines.length ? '' : '请添加套餐组成'
}

/** What is saved: a price for each level that is in use, 0 included. */
export const buildPackageBody = (form: PackageForm, levels: readonly PriceLevel[]): PackageBody => ({
  // Pasted names may come in lines.
  name: form.name.trim().replace(/\s*\n\s*/g, ' '),
  barcode: form.barcode.trim(),
  categoryId: form.categoryId,
  unitId: form.unitId,
  image: form.image,
  remark: form.remark.trim(),
  tierPrices: { ...Object.fromEntries(levels.map(({ id }) => [id, 0])), ...form.tierPrices },
  items: form.lines.map((line, sort) => ({
    goodsId: line.goodsId,
    goodsName: line.goodsName,
    goodsBarcode: line.goodsBarcode,
    goodsSpec: line.goodsSpec,
    goodsCode: line.goodsCode,
    unitId: line.unitId,
    unitName: line.unitName,
    quantity: line.qty,
    purchasePrice: line.purchasePrice,
    remark: line.remark,
    sort,
  })),
  ...(form.id ? { id: form.id, status: form.status } : {}),
})

type SentItem = PackageBody['items'][number]
const skuOf = ({ goodsId, goodsSpec }: Pick<SentItem, 'goodsId' | 'goodsSpec'>) => `${goodsId}:${goodsSpec}`
/** There is one item for each SKU, or one for each of its units. */
const keyOf = (item: unknown) => `${(item as SentItem).unitId}:${skuOf(item as SentItem)}`
const holds = ({ items }: PackageBody, item: SentItem) => items.some((other) => keyOf(other) === keyOf(item))

/** What is saved of a stored package: what somebody else has changed since it was opened stays. */
export function buildChangedBody(
  form: PackageForm,
  levels: readonly PriceLevel[],
  present: Partial<PackageView>,
): PackageBody {
  const sent = buildPackageBody(form, levels)
  if (!form.stored) return sent
  // Where an item stands changes with those above it: that is no change of its own.
  const unplaced = (body: PackageBody) => ({
    ...body,
    items: body.items.map((item) => ({ ...item, sort: 0 })),
  })
  // Nor is what the form has filled in where a part said nothing.
  const asRead = (record: Partial<PackageView>) => {
    const read = readPackage(record)
    for (const line of read.lines) {
      line.units = form.lines.find((own) => skuOf(own) === skuOf(line))?.units ?? []
      completeLine(line)
    }
    return unplaced(buildPackageBody(read, levels))
  }
  const theirs = asRead(present)
  const merged = mergeChanges(asRead(form.stored), unplaced(sent), theirs, keyOf)
  // 12 bottles here and a box there are the same ones: a part that was changed in both is as it was changed here.
  const changed = merged.items.filter((item) => !holds(theirs, item)).map(skuOf)
  const items = merged.items.filter((item) => holds(sent, item) || !changed.includes(skuOf(item)))
  return { ...merged, items: items.map((item, sort) => ({ ...item, sort })) }
}
