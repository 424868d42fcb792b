import type { Route } from '@/routes'
import { pageUrl } from '@/utils/navigation'
import type { Booked, SaveKind } from '@/utils/saves/saves'
import { get } from '../call'
import { readDocument } from '../documents'
import type { DocView } from '../records'
import { judgePatch } from './recognise'

interface ChangeableDocument {
  noun: string
  /** Its calls stand under it. */
  path: string
  detail: Route
}

const documents = {
  saleOrder: {
    noun: '销售单',
    path: '/tenant/sales/sales/sale-order',
    detail: 'pages/sales/sale-order-detail',
  },
  saleReturn: {
    noun: '退货单',
    path: '/tenant/sales/sales/sale-return',
    detail: 'pages/sales/sale-return-detail',
  },
  salePreorder: {
    noun: '预订单',
    path: '/tenant/sales/sales/preorder',
    detail: 'pages/sales/preorder-detail',
  },
  saleQuote: {
    noun: '报价单',
    path: '/tenant/sales/sales/quote',
    detail: 'pages/sales/sale-quote-detail',
  },
  purchaseOrder: {
    noun: '进货单',
    path: '/tenant/purchase/purchase/purchase',
    detail: 'pages/purchase/order-detail',
  },
  purchaseReturn: {
    noun: '进货退货单',
    path: '/tenant/purchase/purchase/return',
    detail: 'pages/purchase/purchase-return-detail',
  },
  purchasePreorder: {
    noun: '进货预订单',
    path: '/tenant/purchase/purchase/preorder',
    detail: 'pages/purchase/purchase-preorder-detail',
  },
} satisfies Record<string, ChangeableDocument>

export type DocumentType = keyof typeof documents

/** What is done with saved documents without their editor. Each may be sent twice: the second time changes nothing. */
export interface DocumentChange {
  of: DocumentType
  change:
    | { call: 'void'; id: number }
    | { call: 'status'; id: number; status: 0 }
    | { call: 'update-remark'; id: number; remark: string }
    | { call: 'update-attachments'; id: number; attachments: string }
    | { call: 'update-invoice'; id: number; invoiceStatus: number }
    | { call: 'batch-void' | 'batch-invoice'; ids: number[] }
}

const isVoiding = ({ change: { call } }: DocumentChange) => /void|status/.test(call)

/** Whether it got through is read from the document. A remark that others wrote meanwhile isn't replaced. */
async function findChange({ path }: ChangeableDocument, { change }: DocumentChange, read: object | null) {
  if ('ids' in change) return null
  const { call, id, ...sent } = change
  type Changed = Record<string, unknown> & { items?: unknown }
  const now = readDocument(await get<DocView<Changed> | null>(`${path}/view`, { id }, { quiet: true }))
  if (call === 'void') return now?.isVoid === 1 ? id : null
  if (call === 'status') return now?.status === 0 ? id : null
  return judgePatch(id, sent, read, now)
}

/** The address of the document that a step booked something on; steps go by its type. */
export function documentPage(booked: Booked): string {
  const [type = 'saleOrder', id = 0] = Object.entries(booked)[0] ?? []
  return pageUrl(documents[type as DocumentType].detail, { id })
}

export const documentChange: SaveKind<DocumentChange> = {
  name: 'document-change',
  noun: '单据',
  verb: (data) => (isVoiding(data) ? '作废' : '修改'),
  // One step of them is taken: the one of its type.
  steps: Object.entries<ChangeableDocument>(documents).map(([type, document]) => ({
    name: type,
    noun: document.noun,
    path: ({ change }) => `${document.path}/${change.call}`,
    body: ({ of, change: { call: _, ...body } }) => (of === type ? body : null),
    isRepeatable: () => true,
    find: (data, _, read) => findChange(document, data, read),
  })),
  pageOf: documentPage,
}
