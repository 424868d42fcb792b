import { reactive } from 'vue'
import { fetchGoodsSpecList, fetchGoodsView } from '@/api/goods'
import type { Goods, Named } from '@/api/records'
import { useLatest } from '@/utils/latest'

/** A row of the sheet in which the variants of one goods get their quantities. */
export interface SpecRow {
  skuId: number
  qty: number
  specText: string
}

/** A property in which the goods' variants differ, with the values that they have. */
export interface SpecDimension {
  specId: number
  name: string
  values: Named[]
}

/** All dimensions but the last are chosen by chips and narrow the rows; the last one names the rows. */
export interface SpecChoice {
  specDimensions: SpecDimension[]
  /** The chosen value of each dimension but the last, by `specId`. */
  chosenSpecValues: Record<number, number>
  /** On their way: rows wait for them, or all would flash up first. */
  specDimsPending: boolean
  /** The values of each SKU, by `skuId`. */
  skuValues: Record<number, number[]>
}

export type SpecLibrary = SpecDimension[]

/** Made once per page: the library of specifications is asked for once. `tag` names the page in the log. */
export function useSpecChoice(tag: string) {
  const specs = reactive<SpecChoice>(emptyChoice())
  const latest = useLatest()
  let library: SpecLibrary | null = null

  async function loadLibrary() {
    if (library) return library
    try {
      const reply = await fetchGoodsSpecList()
      library = (reply?.list ?? []).map(({ id, name, values }) => ({
        specId: id,
        name: name ?? '',
        values: (values ?? []).map((value) => ({ id: value.id, name: value.value })),
      }))
    } catch (error) {
      console.warn(`[${tag} spec lib]`, error)
    }
    return library
  }

  async function loadGoods(goodsId: number) {
    if (goodsId <= 0) return null
    try {
      return await fetchGoodsView(goodsId)
    } catch (error) {
      console.warn(`[${tag} sku dims]`, error)
      return null
    }
  }

  /** For a sheet that shows one line, or goods without variants. */
  function clearSpecDimensions() {
    latest.drop()
    Object.assign(specs, emptyChoice())
  }

  /**
   * Asks for the dimensions of the goods whose sheet opens. What fails leaves all rows, without chips.
   * The first choice is the variant `firstSkuId`, else the goods' first one.
   */
  async function loadSpecDimensions(goodsId: number, firstSkuId = 0) {
    clearSpecDimensions()
    specs.specDimsPending = true
    const isLatest = latest()
    const [entries, goods] = await Promise.all([loadLibrary(), loadGoods(goodsId)])
    if (!isLatest()) return
    if (entries && goods) Object.assign(specs, buildSpecDimensions(goods, entries, firstSkuId))
    specs.specDimsPending = false
  }

  return { specs, loadSpecDimensions, clearSpecDimensions }
}

const emptyChoice = (): SpecChoice => ({
  specDimensions: [],
  chosenSpecValues: {},
  specDimsPending: false,
  skuValues: {},
})

export function buildSpecDimensions(
  goods: Pick<Goods, 'specs'> & { skus: Array<{ id: number; specValueIds: number[] }> },
  library: SpecLibrary,
  firstSkuId = 0,
): SpecChoice {
  const skus = goods.skus ?? []
  const skuValues = Object.fromEntries(skus.map((sku) => [sku.id, sku.specValueIds ?? []]))
  const used = new Set(Object.values(skuValues).flat())
  const specDimensions = (goods.specs ?? []).flatMap(({ specId }) => {
    const entry = library.find((known) => known.specId === specId)
    const values = entry?.values.filter(({ id }) => used.has(id)) ?? []
    return entry && values.length ? [{ ...entry, values }] : []
  })
  const first = skuValues[firstSkuId] ?? skus[0]?.specValueIds ?? []
  const chosenSpecValues = Object.fromEntries(
    specDimensions.slice(0, -1).map(({ specId, values }) => {
      const value = values.find(({ id }) => first.includes(id)) ?? values[0]
      return [specId, value?.id ?? 0]
    }),
  )
  return { specDimensions, chosenSpecValues, specDimsPending: false, skuValues }
}

export function chooseSpecValue(specs: SpecChoice, specId: number, valueId: number) {
  specs.chosenSpecValues[specId] = valueId
}

const valuesOf = (specs: SpecChoice, { skuId }: Pick<SpecRow, 'skuId'>) => specs.skuValues[skuId] ?? []

const matches = (values: readonly number[], chosen: Record<number, number>) =>
  Object.values(chosen).every((valueId) => valueId <= 0 || values.includes(valueId))

/** Whether a row is shown. Hidden rows keep their quantities and are confirmed too. */
export function matchesChosenSpecs(specs: SpecChoice, row: Pick<SpecRow, 'skuId'>): boolean {
  if (!specs.specDimensions.length) return !specs.specDimsPending
  return matches(valuesOf(specs, row), specs.chosenSpecValues)
}

/** Whether the chip leads to a row that holds a quantity. `isTaken` for sheets where less than 0 counts. */
export function hasQtyForSpecValue(
  specs: SpecChoice,
  rows: readonly SpecRow[],
  specId: number,
  valueId: number,
  isTaken = (qty: number) => qty > 0,
): boolean {
  const chosen = { ...specs.chosenSpecValues, [specId]: valueId }
  return rows.some((row) => isTaken(row.qty) && matches(valuesOf(specs, row), chosen))
}

/** What heads the rows. */
export const formatSpecHeading = (specs: SpecChoice): string => specs.specDimensions.at(-1)?.name || '规格'

export function formatSheetRowLabel(specs: SpecChoice, row: Omit<SpecRow, 'qty'>): string {
  const values = valuesOf(specs, row)
  const value = specs.specDimensions.at(-1)?.values.find(({ id }) => values.includes(id))
  return value?.name ?? row.specText
}
