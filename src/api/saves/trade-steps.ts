import { dayStartSeconds } from '@/utils/dates'
import type { SaveStep } from '@/utils/saves/saves'
import { get } from '../call'
import { readDocument } from '../documents'
import type { DocView, LineBatch, PagedList, Paging, SaleOrder, SalePreorder, TransferItem } from '../records'
import { dayOf, factsOfDocument, fetchOwn } from './recognise'
import { recordStep } from './record-step'

/** Sent without coming back, or the other way round. */
const ASIDE = /^(source(Type|Id|No)|forceNegative|orderId|orderItemId|linkOrderId|discountPrice)$/

interface Trade extends Record<string, unknown> {
  expressOrder?: object
  items?: Array<{ batches?: LineBatch[] }>
}

/** What a document says, by the names of its view. */
function factsOf(document: object) {
  const { expressOrder, paidRefund, expectedDate, ...facts } = factsOfDocument(document, ASIDE) as Trade
  // The discount of the other type says nothing.
  delete facts[facts.discountType === 1 ? 'discount' : 'discountMoney']
  // A return's money is sent under two names.
  if ('refundAmount' in facts) for (const key of ['paidAmount', 'receiveAccountId']) delete facts[key]
  return {
    ...facts,
    ...expressOrder,
    ...(paidRefund === undefined ? {} : { paidAmount: paidRefund }),
    expectedDate: typeof expectedDate === 'string' ? dayStartSeconds(expectedDate) : expectedDate,
    items: facts.items?.map(({ batches, ...line }) => ({
      ...line,
      batches: batches?.map(({ batchNo, quantity, productionDate }) => ({
        batchNo,
        quantity,
        productionDate,
      })),
    })),
  }
}

/** What the editors of trade documents send, as far as lists tell it. */
export interface SentTrade {
  id?: number
  bizDate?: number
  returnDate?: number
  /** Preorders and quotes have a day alone. */
  billDate?: string
  customerId: number
  supplierId?: number
}
type TradeRow = Partial<SentTrade> & { id: number }

/** Adds a document, or replaces the one with that id. */
export const documentStep = <Data>(
  name: string,
  path: string,
  bodyOf: (data: Data) => SentTrade | null,
): SaveStep<Data> =>
  recordStep(name, path, bodyOf, {
    view: async (id) =>
      readDocument(await get<DocView<SaleOrder> | null>(`${path}/view`, { id }, { quiet: true })),
    factsOf,
    async findRows({ bizDate, returnDate, billDate, customerId, supplierId = 0 }) {
      const second = bizDate ?? returnDate
      const day = second ? dayOf(second) : { billDate, endDate: billDate }
      const rows = await fetchOwn<TradeRow, Paging>(
        (query) => get<PagedList<TradeRow> | null>(`${path}/list`, query, { quiet: true }),
        day,
      )
      const parties = [0, customerId, supplierId]
      return rows.filter(
        (row) => parties.includes(row.customerId ?? 0) && parties.includes(row.supplierId ?? 0),
      )
    },
  })

/** What an order takes over from a preorder, with each line's `transferredQuantity` as it was read. */
export interface Transfer {
  preorderId: number
  items: TransferItem[]
  before: number[]
}

/** Notes on a preorder what an order took over. */
export const transferStep = <Data extends { transfer?: Transfer }>(
  path: string,
  afterwards: string,
): SaveStep<Data> => ({
  name: 'transfer',
  afterwards,
  path: () => `${path}/status`,
  body: ({ transfer }) =>
    transfer?.items.length ? { id: transfer.preorderId, status: 1, transferItems: transfer.items } : null,
  // Quantities are added up: what stands there tells whether they have been.
  async find({ transfer }) {
    if (!transfer) return null
    const { preorderId: id, items, before } = transfer
    const view = await get<DocView<SalePreorder> | null>(`${path}/view`, { id }, { quiet: true })
    const lines = readDocument(view)?.items ?? []
    const isNoted = items.every(({ itemId, quantity }, index) => {
      const line = lines.find((item) => item.id === itemId)
      // Parts of a box don't add up exactly.
      return (line?.transferredQuantity ?? 0) > (before[index] ?? 0) + quantity - 0.0005
    })
    return isNoted ? id : null
  },
})
