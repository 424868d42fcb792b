import type { Component } from 'vue'
import type { DocumentChange } from '@/api/saves/document-change'
import type { PageReply, PageRequest } from '@/components/paged-list/paged-list'
import type { PageQuery } from '@/utils/navigation'
import type { Route } from '@/routes'
import type { DocumentFilter } from './filter'

export interface DocumentRow {
  id: number
  no: string
  name: string
  dateText: string
  amountText: string
  state: 'none' | 'wait' | 'part' | 'done' | 'off'
  /** Without a text no state is told. */
  stateText: string
  isVoid: boolean
  storeName?: string
  /** Of a preorder: how much of it went into orders, and the deposit. */
  moved?: [done: number, ordered: number]
  depositText?: string
  /** More figures, in a line of their own. */
  figures?: string[]
}

/** What is done with several documents at once. */
export type BatchAction = { text: string; icon: Component; danger?: boolean } & (
  | /** They are chosen on a page of their own. */ { page: Route }
  | /** Prints up to 50 of them. */ { print: Route; query: PageQuery }
  | { change(ids: number[]): DocumentChange; question(count: number): string; done: string }
)

/** The states that a filter asks for. */
export type StateOptions = Array<{ value: number; label: string }>

/** What tells a list of documents from the others. */
export interface DocumentKind {
  label: string
  /** On the button that makes the next one. */
  add: string
  editor: Route
  detail: Route
  load(request: PageRequest, filter: DocumentFilter): Promise<PageReply<DocumentRow>>
  batch: BatchAction[]
  /** In design units, of rows that have more than two lines. */
  rowHeight?: number
  hasStores?: boolean
  states?: { label: string; options: StateOptions }
  hasInvoices?: boolean
  /** How the party picker opens. */
  parties: PageQuery
}

/** The rows of a reply. */
export const toReply = <Item>(
  reply: PageReply<Item> | null,
  toRow: (item: Item) => DocumentRow,
): PageReply<DocumentRow> => ({ list: reply?.list?.map(toRow), total: reply?.total })
