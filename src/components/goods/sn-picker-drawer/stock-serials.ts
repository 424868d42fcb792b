import type { Extra } from '@/api/call'
import { fetchSkuInStockSnList } from '@/api/inventory'

/**
 * Every serial that the books have there. One that is missing from a confirmed list goes out of stock: all of them,
 * or none.
 */
export async function readSerials(
  { warehouseId }: { warehouseId: number },
  { goodsId, skuId }: { goodsId: number; skuId: number },
  extra?: Extra,
) {
  const serials: string[] = []
  for (let page = 1, read = 0, total = 1; read < total; page++) {
    const reply = await fetchSkuInStockSnList(goodsId, skuId, warehouseId, '', page, 100, extra)
    const rows = reply?.list ?? []
    read += rows.length
    total = reply?.total ?? read
    if (!rows.length && read < total) throw new Error('a page of serials is missing')
    serials.push(...rows.map(({ sn }) => sn).filter(Boolean))
  }
  return serials
}
