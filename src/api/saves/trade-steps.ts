import type { SaveStep } from '@/utils/saves/saves'
import { get } from '../call'
import { readDocument } from '../documents'
import type { DocView, SalePreorder, TransferItem } from '../records'
import { findTrade, type SentTrade } from './recognise'

/** Adds a document, or replaces the one with that id. */
export const documentStep = <Data>(
  name: string,
  path: string,
  bodyOf: (data: Data) => SentTrade | null,
): SaveStep<Data> => ({
  name,
  path: (data) => `${path}/${bodyOf(data)?.id ? 'edit' : 'add'}`,
  body: bodyOf,
  isRepeatable: (data) => !!bodyOf(data)?.id,
  async find(data, isKnown) {
    const sent = bodyOf(data)
    return sent && !sent.id ? findTrade(path, sent, isKnown) : null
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
