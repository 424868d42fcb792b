import { mergeChanges } from '@/utils/merge-changes'

interface Body {
  warehouseId?: number
  fromWarehouseId?: number
  toWarehouseId?: number
  items: Array<{ skuId: number; sort: number }>
}

/** What tells one state of a line from another: names, codes and pictures come from the catalogue. */
const FACTS = ['unitId', 'qty', 'mainQty', 'actualStock', 'snList', 'batches', 'remark']
const BATCH_FACTS = ['batchNo', 'productionDate', 'actualQty']
const describe = (line: unknown) => JSON.stringify(line, [...FACTS, ...BATCH_FACTS])

/** By their SKU; documents that were made elsewhere may hold one several times. */
function linesOf<Line extends { skuId: number }>(items: readonly Line[]): Map<string, Line> {
  const lines = new Map<string, Line>()
  for (const line of items) {
    let nth = 0
    while (lines.has(`${line.skuId} ${nth}`)) nth += 1
    lines.set(`${line.skuId} ${nth}`, line)
  }
  return lines
}

const placesOf = ({ warehouseId, fromWarehouseId, toWarehouseId }: Body) =>
  [warehouseId, fromWarehouseId, toWarehouseId].join()

/**
 * An edit replaces all of the document, and two people may count into the same one: what the other has saved since it
 * was opened stays. A line that both have changed is as it was changed here. Null when one of them has moved it to
 * other warehouses, where the other's lines say nothing.
 */
export function mergeDocuments<T extends Body>(opened: T, mine: T, present: T): T | null {
  const [was, own, other] = [linesOf(opened.items), linesOf(mine.items), linesOf(present.items)]
  const keys = [...new Set([...own.keys(), ...other.keys(), ...was.keys()])]
  const changedThere = keys.filter((key) => describe(was.get(key)) !== describe(other.get(key)))
  const isMoved = placesOf(mine) !== placesOf(present)
  if (isMoved && (changedThere.length || placesOf(opened) !== placesOf(present))) return null
  const isTheirs = (key: string) =>
    changedThere.includes(key) && describe(was.get(key)) === describe(own.get(key))
  const items = keys.flatMap((key) => (isTheirs(key) ? other : own).get(key) ?? [])
  const head = mergeChanges(
    { ...opened, items: [] },
    { ...mine, items: [] },
    { ...present, items: [] },
    String,
  )
  return { ...head, items: items.map((line, sort) => ({ ...line, sort })) }
}
