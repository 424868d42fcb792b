/*
 * Gathers the history of serial numbers from goods' opening stock, trades, stock transfers and
 * stocktakes. Each source adds its changes to one map, keyed by SKU and serial; at the end a
 * serial's changes are sorted, and the last of them gives its status and warehouse. Void documents
 * are passed over, as are transfers and stocktakes whose status is not 1.
 */
import type { Books } from '../books/books'
import { skuPlaces, type SkuPlace } from '../books/catalogue'
import type { DocumentRecord, SerialListing } from '../books/documents'
import { tradeSpecs } from '../trade/kinds'

/** One change of a serial. */
export interface SerialChange {
  /**
   * Sort key within a serial's history: the document's id, unless its serial listing gives an
   * order of its own.
   */
  order: number
  time: number
  orderType: number
  documentId: number
  number: string
  createdBy: number
  warehouseId: number
  /** 0 in stock, 1 gone out. */
  after: number
  isTransfer: boolean
}

export interface Serial {
  id: number
  sn: string
  skuId: number
  place: SkuPlace
  status: number
  warehouseId: number
  records: SerialChange[]
}

const orderTypes: Record<string, number> = {
  saleOrder: 2,
  saleReturn: 3,
  purchaseOrder: 4,
  purchaseReturn: 5,
}

function workOut(books: Books): Serial[] {
  const places = skuPlaces(books)
  const found = new Map<string, Omit<Serial, 'status' | 'warehouseId' | 'id'>>()
  const add = (skuId: number, sn: string, change: SerialChange) => {
    const place = places.get(skuId)
    // Serials of a SKU that skuPlaces does not know are left out altogether.
    if (!place) return
    // The same number under two SKUs makes two serials: "12:A1" and "15:A1".
    const key = `${skuId}:${sn}`
    const serial = found.get(key)
    if (serial) serial.records.push(change)
    else found.set(key, { sn, skuId, place, records: [change] })
  }
  const change = (record: DocumentRecord, serials: SerialListing, sn: string) => ({
    order: serials[sn]?.order ?? record.id,
    time: serials[sn]?.time ?? record.createTime,
    documentId: record.id,
    number: record.number,
    createdBy: record.createdBy,
    isTransfer: false,
  })

  for (const goods of books.goods.everything()) {
    for (const sku of goods.skus) {
      for (const { warehouseId, sns } of sku.stockRows) {
        for (const sn of sns) {
          const opening = { documentId: goods.id, number: '', createdBy: 0, isTransfer: false }
          const { createTime: time } = goods
          add(sku.id, sn, { ...opening, order: goods.id, time, orderType: 1, warehouseId, after: 0 })
        }
      }
    }
  }
  for (const record of books.trades.all()) {
    const { stock } = tradeSpecs[record.kind]
    // The sign of stock decides the outcome below: above 0 the serial ends in stock, below 0 it
    // has gone out.
    if (!stock || record.isVoid) continue
    for (const { skuId, snList, warehouseId } of record.lines) {
      for (const sn of snList) {
        const orderType = orderTypes[record.kind] ?? 0
        add(skuId, sn, {
          ...change(record, record.serials, sn),
          orderType,
          warehouseId,
          after: stock > 0 ? 0 : 1,
        })
      }
    }
  }
  for (const record of books.stockTransfers.all()) {
    if (record.isVoid || record.status !== 1) continue
    for (const { skuId, snList } of record.items) {
      for (const sn of snList) {
        // A transfer is one change, not two: the serial stays in stock and merely stands in the
        // receiving warehouse.
        const moved = { orderType: 7, warehouseId: record.toWarehouseId, after: 0, isTransfer: true }
        add(skuId, sn, { ...change(record, record.serials, sn), ...moved })
      }
    }
  }
  for (const record of books.stocktakes.all()) {
    if (record.isVoid || record.status !== 1) continue
    const counted = { orderType: 6, warehouseId: record.warehouseId }
    for (const { skuId, snList, bookSerials, actualStock } of record.items) {
      for (const sn of snList.filter((entry) => !bookSerials.includes(entry))) {
        add(skuId, sn, { ...change(record, record.serials, sn), ...counted, after: 0 })
      }
      // A book serial counts as missing only when the list is as long as the count. With A, B and
      // C on the books and 2 counted, listing A and B sends C out; listing A alone changes nothing
      // for B and C.
      if (snList.length !== actualStock) continue
      for (const sn of bookSerials.filter((entry) => !snList.includes(entry))) {
        add(skuId, sn, { ...change(record, record.serials, sn), ...counted, after: 1 })
      }
    }
  }

  return [...found.values()].map((serial) => {
    // The sort is stable, so changes of equal order stay as they were added, opening stock first.
    const records = serial.records.toSorted((a, b) => a.order - b.order)
    const last = records.at(-1)
    const id = books.serialId(serial.skuId, serial.sn)
    return { ...serial, id, records, status: last?.after ?? 0, warehouseId: last?.warehouseId ?? 0 }
  })
}

/** Every serial that a live document lists, with what became of it. */
export const serialsOf = (books: Books): Serial[] => books.derive(workOut)
