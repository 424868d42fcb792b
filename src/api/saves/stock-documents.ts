import type { Route } from '@/routes'
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { get } from '../call'
import { fetchAllPages } from '../lists'
import type { PagedList, StockDocQuery, StocktakeBody, StockTransferBody } from '../records'
import { dayOf, factsOfDocument } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

export interface StockDocument {
  name: string
  noun: string
  path: string
  detail: Route
}
interface Sent {
  id?: number
  /** From `stampSecond`. */
  bizDate: number
}

const QUIET = { quiet: true }
const view = ({ path }: StockDocument, id: number) =>
  get<{ id: number; bizDate: number; status: number } | null>(`${path}/view`, { id }, QUIET)

/** What was there when it was made: the service has its own figures of that. */
const ASIDE = /^(fromStock|bookQty)$/

function factsOf(record: object) {
  type Item = { batches?: Array<{ actualQty?: number }> }
  const { items = [], ...facts } = factsOfDocument(record, ASIDE) as { items?: Item[] }
  // Goods that are all gone lack their batches when they are sent.
  const counted = items.map((item) => ({
    ...item,
    batches: item.batches?.filter(({ actualQty }) => actualQty !== 0),
  }))
  return { ...facts, items: counted }
}

/**
 * Adds one, or replaces the one with that id. The lists know neither who made a document nor its second: those of
 * its day and warehouses are opened.
 */
const saveOf = <Body extends Sent>(
  document: StockDocument,
  placesOf: (body: Body) => Partial<StockDocQuery>,
): SaveKind<Body> => ({
  name: document.name,
  noun: document.noun,
  steps: [
    recordStep(document.name, document.path, (body) => body, {
      view: (id) => view(document, id),
      factsOf,
      async findRows(body, isKnown) {
        const day = { ...dayOf(body.bizDate), ...placesOf(body) }
        const rows = await fetchAllPages<{ id: number }, StockDocQuery>(
          (query) => get<PagedList<{ id: number }> | null>(`${document.path}/list`, query, QUIET),
          day,
        )
        const opened = []
        for (const { id } of rows) {
          const record = isKnown(id) ? null : await view(document, id)
          if (record?.bizDate === body.bizDate) return [record]
          if (record) opened.push(record)
        }
        return opened
      },
    }),
  ],
  pageOf: (booked) => pageUrl(document.detail, { id: booked[document.name] ?? 0 }),
})

/** What a second call would be refused for: whether the first got through is read from the document. */
export const stepOf = (
  document: StockDocument,
  call: 'void' | 'confirm',
  verb: string,
  status: number,
): SaveKind<{ id: number }> => ({
  name: `${document.name}-${call}`,
  noun: document.noun,
  verb: () => verb,
  steps: [actionStep(call, document.path, async ({ id }) => (await view(document, id))?.status === status)],
  pageOf: (booked) => pageUrl(document.detail, { id: booked[call] ?? 0 }),
})

const transfer: StockDocument = {
  name: 'transfer',
  noun: '调拨单',
  path: '/tenant/inventory/stock/transfer',
  detail: 'pages/inventory/transfer-detail',
}
const stocktake: StockDocument = {
  name: 'stocktake',
  noun: '盘点单',
  path: '/tenant/inventory/stock/check',
  detail: 'pages/inventory/stocktake-detail',
}

export const transferSave = saveOf<StockTransferBody>(transfer, ({ fromWarehouseId, toWarehouseId }) => ({
  fromWarehouseId,
  toWarehouseId,
}))
export const transferVoid = stepOf(transfer, 'void', '作废', 2)

export const stocktakeSave = saveOf<StocktakeBody>(stocktake, ({ warehouseId }) => ({ warehouseId }))
export const stocktakeVoid = stepOf(stocktake, 'void', '作废', 2)
export const stocktakeConfirm = stepOf(stocktake, 'confirm', '确认', 1)
