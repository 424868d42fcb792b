import type { GoodsRow, PackageRow, SkuRow } from '@/api/records'
import { formatMoneyText } from '@/utils/numbers'
import { formatOneLine } from '@/utils/text'

/** Something of the catalogue that can be ticked. */
export interface SelectRow {
  /** Tells rows apart: a SKU's own. */
  id: number
  /** The goods or package that it stands for. */
  goodsId: number
  image: string
  name: string
  tags: string[]
  /** Unit, code, barcode, as far as the page shows them. */
  facts: string[]
  isOff: boolean
}

/** Cuts a text at each of the signs; what is blank goes. */
export const splitTagText = (text: string | undefined, signs = /[-/,，、]/): string[] =>
  (text ?? '')
    .split(signs)
    .map((piece) => piece.trim())
    .filter(Boolean)

const known = (...facts: Array<string | undefined>) => facts.filter((fact) => !!fact) as string[]

export function toSkuRow(row: Partial<SkuRow>, withUnit = true): SelectRow {
  const units = row.units ?? []
  const main = units.find(({ isMain }) => isMain === 1)
  const shown = (withUnit ? main?.unitName : main?.code) ? main : units[0]
  return {
    id: row.skuId ?? 0,
    goodsId: row.goodsId ?? 0,
    image: row.skuImage || (row.image ?? ''),
    name: formatOneLine(row.name),
    tags: splitTagText(row.skuKey),
    facts: withUnit ? known(shown?.unitName || '--', shown?.code, shown?.barcode) : known(shown?.code),
    isOff: row.status !== 1,
  }
}

/** Goods with variants are told by what they vary in. */
function specTags({ enableMultiSpec, specNames, spec }: Partial<GoodsRow>): string[] {
  if (enableMultiSpec !== 1) return known(spec)
  return splitTagText(specNames, /\|/).map((group) => group.split('：')[0]!.trim())
}

export const toGoodsRow = (row: Partial<GoodsRow>): SelectRow => ({
  id: row.id ?? 0,
  goodsId: row.id ?? 0,
  image: row.image ?? '',
  name: formatOneLine(row.name),
  tags: specTags(row).filter(Boolean),
  facts: known(row.unitName || '--', row.mainCodes),
  isOff: row.status !== 1,
})

export const toPackageRow = (row: Partial<PackageRow>): SelectRow => ({
  id: row.id ?? 0,
  goodsId: row.id ?? 0,
  image: row.image ?? '',
  name: formatOneLine(row.name),
  tags: [],
  facts: [`¥ ${formatMoneyText(row.retailPrice ?? 0)}`, row.barcode || '--'],
  isOff: false,
})
