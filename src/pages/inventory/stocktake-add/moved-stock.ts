import type { Stocktake } from '@/api/records'
import { chooseAction, confirm } from '@/platform/feedback'
import { stockOf } from '../goods-entry/entry'
import { readStocks } from '../goods-entry/picking'
import { readLineQty, type StocktakeEntry } from './stocktake'

/**
 * The service sets a saved line against the stock of its first save. That is right for a slip of that count, and wrong
 * for goods that were counted anew after some of them moved: only the user knows which. False when nobody answers.
 */
export async function confirmRecounts(entry: StocktakeEntry, opened: Stocktake | null): Promise<boolean> {
  const counts = new Map(opened?.items?.map(({ id, actualStock }) => [id, actualStock ?? 0]))
  const lines = entry.lines.filter((line) => {
    const qty = line.id ? counts.get(line.id) : undefined
    return qty !== undefined && readLineQty({ ...line, qty }) !== readLineQty(line)
  })
  await readStocks(
    entry,
    lines.map(({ skuId }) => skuId),
    { quiet: true },
  )
  const moved = lines.filter((line) => (stockOf(entry, line.skuId) ?? line.bookStock) !== line.bookStock)
  const [first] = moved
  if (!first) return true
  const others = moved.length > 1 ? `，另有 ${moved.length - 1} 种商品变动` : ''
  const answer = await chooseAction(
    ['刚才重新盘点的', '更正上次的盘点'],
    `「${first.name}」账面 ${first.bookStock} → ${stockOf(entry, first.skuId)}${others}，修改后的实际数是`,
  )
  // Like a new line, it is set against the stock of today.
  if (answer === 0)
    for (const line of moved) Object.assign(line, { id: 0, bookStock: stockOf(entry, line.skuId) })
  return answer >= 0
}

/**
 * Other counters go on selling, and the service sets a new line against the stock of the moment that it is saved: what
 * was sold since it was counted would be in stock again. False when the user looks again. Saved lines keep their book
 * stock.
 */
export async function confirmBookStocks(entry: StocktakeEntry): Promise<boolean> {
  const lines = entry.lines.filter(({ id }) => !id)
  await readStocks(
    entry,
    lines.map(({ skuId }) => skuId),
    { quiet: true },
  )
  const moved: string[] = []
  for (const line of lines) {
    const [shown, stock] = [line.bookStock, stockOf(entry, line.skuId)]
    if (stock === undefined || stock === shown) continue
    line.bookStock = stock
    if (shown !== null) moved.push(`「${line.name}」账面 ${shown} → ${stock}`)
  }
  if (!moved.length) return true
  await confirm({
    title: '账面库存有变动',
    content: `${moved.join('\n')}，请核对`,
    confirmText: '知道了',
    showCancel: false,
  })
  return false
}
