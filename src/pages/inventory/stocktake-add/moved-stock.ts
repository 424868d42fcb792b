import { confirm } from '@/platform/feedback'
import { stockOf } from '../goods-entry/entry'
import { readStocks } from '../goods-entry/picking'
import type { StocktakeEntry } from './stocktake'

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
