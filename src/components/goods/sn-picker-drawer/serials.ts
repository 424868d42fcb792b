import type { SerialRow } from '@/api/records'

/** Without blanks around them, empty ones and repeats. */
export const cleanSerials = (serials: readonly (string | null | undefined)[]): string[] => [
  ...new Set(serials.map((serial) => (serial ?? '').trim()).filter(Boolean)),
]

/** What was typed or pasted: one serial, or several with commas between them. A blank may belong to a serial. */
export const splitSerials = (text: string): string[] => cleanSerials(text.split(/[,，、;；]/))

/** As one text that `splitSerials` takes apart again. */
export const joinSerials = (serials: readonly string[]): string => serials.join(', ')

/** What all of them begin with says nothing: the eye looks for the rest, four characters at least. */
export function sharedStart(serials: readonly string[]): number {
  const [first = '', ...others] = serials
  let length = others.length ? first.length : 0
  for (const serial of others) while (!serial.startsWith(first.slice(0, length))) length--
  return Math.max(0, Math.min(length, ...serials.map((serial) => serial.length - 4)))
}

/** What a check reads of a record. */
export type KnownSerial = Partial<
  Pick<SerialRow, 'sn' | 'goodsId' | 'skuId' | 'status' | 'name' | 'spec' | 'skuKey'>
>

/**
 * Why a serial can't be taken, judged by what the service knows of it; empty when it can. What comes in
 * (`snMode` "in") must not be in stock anywhere, what goes out not under other goods.
 */
export function findRefusal(
  serial: string,
  known: readonly KnownSerial[],
  { snMode, goodsId, skuId }: { snMode: string; goodsId: number; skuId: number },
): string {
  const matches = known.filter(({ sn }) => (sn ?? '').trim() === serial)
  if (!matches.length) return ''
  const isOwn = matches.some((match) => match.goodsId === goodsId && match.skuId === skuId)
  const inStock = matches.find(({ status = 0 }) => status === 0)
  if (snMode === 'in') {
    if (inStock) return `序列号 ${serial} 已在库中，不能重复入库`
    return isOwn ? '' : nameHolder(matches[0]!, '该序列号不属于本商品，不能添加')
  }
  return isOwn || !inStock ? '' : nameHolder(inStock, '该序列号已在库且不属于本商品，不能添加')
}

function nameHolder({ name, spec, skuKey }: KnownSerial, unnamed: string): string {
  const goods = name?.trim()
  const variant = spec?.trim() || skuKey?.trim()
  return goods ? `序列号已被【${goods}${variant ? `-${variant}` : ''}】占用，不能添加` : unnamed
}
