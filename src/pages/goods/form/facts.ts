import type { Attribute, BarcodeFacts, Category, Named } from '@/api/records'
import { MOST_PICTURES } from '@/components/attachment-strip/pictures'
import type { PendingScanGoods } from '@/pages/common/scan-hand-off'
import { roundToCents } from '@/utils/numbers'
import { matchCategoryPath } from './categories'
import { findScannedLevel } from './prices'
import type { GoodsForm, GoodsLists } from './record'

export const BRAND = '品牌'

/** The brand stands in a field of its own, too: in that alone where the goods didn't come from a form. */
export const readAttribute = (form: GoodsForm, { id, name }: Named): string =>
  form.attrs.find(({ attrId }) => attrId === id)?.attrValue ?? ((name === BRAND && form.stored?.brand) || '')

export function setAttribute(form: GoodsForm, { id, name }: Named, attrValue: string) {
  const known = form.attrs.find(({ attrId }) => attrId === id)
  if (known) known.attrValue = attrValue
  else form.attrs.push({ attrId: id, attrName: name, attrValue })
}

/** What an attribute can be chosen from; a value that is no longer among them stays on offer. */
export function attributeOptions({ type, values }: Attribute, value = ''): string[] {
  if (type !== 1) return []
  const options = values
    .split(',')
    .map((option) => option.trim())
    .filter(Boolean)
  return value && !options.includes(value) ? [...options, value] : options
}

/**
 * Fills in what is publicly known of a barcode, and tells what was filled. A name that differs from the typed one
 * is left to the user.
 */
export function fillFromFacts(
  form: GoodsForm,
  facts: BarcodeFacts,
  { attributes, categories }: { attributes: readonly Attribute[]; categories: readonly Category[] },
): { items: string[]; isFull: boolean } {
  const [name, image, trademark, spec, maker] = [
    facts.goodsName,
    facts.image,
    facts.trademark,
    facts.spec,
    facts.manuName,
  ].map((text) => (text ?? '').trim()) as [string, string, string, string, string]
  const items: string[] = []

  if (name && !form.name.trim()) {
    form.name = name
    items.push('商品名称')
  }
  const isNewPicture = image !== '' && !form.pictures.includes(image)
  const isFull = isNewPicture && form.pictures.length >= MOST_PICTURES
  if (isNewPicture && !isFull) {
    form.pictures.push(image)
    items.push('商品图片')
  }
  const category = matchCategoryPath(categories, facts.goodsType ?? '')
  if (category && category.id > 0) {
    form.categoryId = category.id
    items.push('分类')
  }
  const brand = attributes.find((attribute) => attribute.name === BRAND)
  if (trademark && brand && !readAttribute(form, brand)) {
    setAttribute(form, brand, trademark)
    items.push(BRAND)
  }
  if (spec && !form.enableMultiSpec && !form.spec.trim()) {
    form.spec = spec
    items.push('规格')
  }
  if (maker && !form.remark.includes(maker)) {
    form.remark = [form.remark, `生产厂家：${maker}`].filter(Boolean).join('\n')
    items.push('厂家（备注）')
  }
  return { items, isFull }
}

/** The unit that a text such as "500ml" or "瓶" names. */
export function guessUnit(units: readonly Named[], spec: string): number {
  const text = spec.trim().toLowerCase()
  const plain = units.map(({ id, name = '' }) => ({ id, name: name.trim().toLowerCase() }))
  const found =
    plain.find(({ name }) => name && name === text) ??
    plain.find(({ name }) => name && name.length < text.length && text.endsWith(name))
  return found?.id ?? 0
}

/** Begins a new goods with what is known of a scanned code. */
export function fillFromScan(form: GoodsForm, { name, image, spec, barcode }: PendingScanGoods) {
  Object.assign(form, { name, spec, pictures: image ? [image] : [] })
  form.single.barcode = barcode
}

/** Its unit and price, when there is something to choose from. What was chosen meanwhile stays. */
export function chooseFromScan(form: GoodsForm, { price, spec }: PendingScanGoods, lists: GoodsLists) {
  form.unitId ||= guessUnit(lists.units, spec)
  const level = findScannedLevel(lists.levels)
  if (price > 0 && level) form.single.tierPrices[level] ??= roundToCents(price)
}
