/*
 * Describes the three purchase lists, orders, preorders and returns, as data for a shared list
 * page. Each load turns the page request and filter into the query of its own endpoint, and
 * toReply maps the answer to rows with a function from rows.ts. The descriptions differ in how
 * they pass dates, stores and states.
 */
import IconPrinter from '~icons/IconPrinter'
import { fetchPurchaseList, fetchPurchasePreorderList, fetchPurchaseReturnList } from '@/api/purchase'
import { ifChosen, ifSet, toDays, toMoments, toQuery } from '@/pages/documents/list/filter'
import { toReply, type BatchAction, type DocumentKind } from '@/pages/documents/list/kinds'
import { toOrderRow, toPurchasePreorderRow, toReturnRow } from './rows'

/**
 * The three kinds share one print page; docType tells it which document to print.
 */
const printAs = (docType: string): BatchAction => ({
  text: '批量打印单据',
  icon: IconPrinter,
  print: 'pages/purchase/order-print',
  query: { docType },
})

export const purchaseOrders: DocumentKind = {
  label: '进货',
  add: '开单',
  editor: 'pages/purchase/order-add',
  detail: 'pages/purchase/order-detail',
  // The status goes through ifChosen and not ifSet like the ids, as 0 is a real choice here: 未付款.
  load: async (request, filter) =>
    toReply(
      await fetchPurchaseList({
        ...toQuery(request, filter),
        ...toMoments(filter),
        ...{ sortField: 'bizDate', sortOrder: 'desc' },
        payStatus: ifChosen(filter.status),
        salesmanId: ifSet(filter.salesmanId),
        storeId: ifSet(filter.storeId),
      }),
      toOrderRow,
    ),
  hasStores: true,
  states: {
    label: '付款状态',
    options: [
      { value: 0, label: '未付款' },
      { value: 1, label: '未结清' },
      { value: 2, label: '已结清' },
    ],
  },
  parties: { kind: 'supplier', sys: 1 },
  batch: [printAs('purchase_order')],
}

export const purchasePreorders: DocumentKind = {
  label: '预订',
  add: '预订',
  editor: 'pages/purchase/purchase-preorder-add',
  detail: 'pages/purchase/purchase-preorder-detail',
  rowHeight: 181,
  // This query takes days, not moments, and a list of stores: store 3 becomes [3], while 0 becomes
  // undefined and sets no limit. The salesman isn't passed on.
  load: async (request, filter) =>
    toReply(
      await fetchPurchasePreorderList({
        ...toQuery(request, filter),
        ...toDays(filter),
        storeIds: filter.storeId > 0 ? [filter.storeId] : undefined,
        status: ifChosen(filter.status),
      }),
      toPurchasePreorderRow,
    ),
  hasStores: true,
  states: {
    label: '转单状态',
    options: [
      { value: 1, label: '未转进货' },
      { value: 2, label: '已转进货' },
    ],
  },
  parties: { kind: 'supplier', sys: 0 },
  batch: [printAs('purchase_order_reserve')],
}

export const purchaseReturns: DocumentKind = {
  label: '退货',
  add: '退货',
  editor: 'pages/purchase/purchase-return-add',
  detail: 'pages/purchase/purchase-return-detail',
  rowHeight: 173,
  // Returns offer no states to filter by, so no payment status is sent, though their rows do show
  // one.
  load: async (request, filter) =>
    toReply(
      await fetchPurchaseReturnList({
        ...toQuery(request, filter),
        ...toMoments(filter),
        salesmanId: ifSet(filter.salesmanId),
        storeId: ifSet(filter.storeId),
      }),
      toReturnRow,
    ),
  hasStores: true,
  parties: { kind: 'supplier', sys: 1 },
  batch: [printAs('purchase_return')],
}
