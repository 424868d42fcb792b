/*
 * Describes sales orders, preorders, returns and quotes as data for a common document list. Each
 * load turns the list's request and filter into the query of its own endpoint, then passes the
 * reply through toReply with a function that makes one row of a record. Batch actions either lead
 * to a print page or build a change from the chosen ids, together with the question to ask first
 * and the message for afterwards.
 */
import IconBan from '~icons/IconBan'
import IconPrinter from '~icons/IconPrinter'
import IconReceipt from '~icons/IconReceipt'
import {
  fetchSaleOrderList,
  fetchSalePreorderList,
  fetchSaleQuoteList,
  fetchSaleReturnList,
} from '@/api/sales'
import { ifChosen, ifSet, toDays, toMoments, toQuery } from '@/pages/documents/list/filter'
import { toReply, type BatchAction, type DocumentKind, type StateOptions } from '@/pages/documents/list/kinds'
import { toPreorderRow } from '@/pages/documents/preorders'
import { toOrderRow, toQuoteRow, toReturnRow } from './rows'

const printing = { text: '批量打印单据', icon: IconPrinter }
/**
 * One print page serves several kinds, told apart by docType alone. Sales orders don't use it:
 * their print action opens a selection page instead.
 */
const printAs = (docType: string): BatchAction => ({
  ...printing,
  print: 'pages/sales/sale-order-print',
  query: { docType },
})

/**
 * The values and texts match those of payState in the rows, so a filter and the rows it finds read
 * alike. 0 is a real state here, and a test such as `status > 0` would lose it.
 */
export const payStates: StateOptions = [
  { value: 0, label: '未收款' },
  { value: 1, label: '未结清' },
  { value: 2, label: '已结清' },
]

export const saleOrders: DocumentKind = {
  label: '销售',
  add: '开单',
  editor: 'pages/sales/sale-order-add',
  detail: 'pages/sales/sale-order-detail',
  // The sort fields are spread after toQuery, so they win over fields of the same name from there.
  load: async (request, filter) =>
    toReply(
      await fetchSaleOrderList({
        ...toQuery(request, filter),
        ...toMoments(filter),
        ...{ sortField: 'bizDate', sortOrder: 'desc' },
        salesmanId: ifSet(filter.salesmanId),
        payStatus: ifChosen(filter.status),
        invoiceStatus: ifChosen(filter.invoiceStatus),
      }),
      toOrderRow,
    ),
  states: { label: '收款状态', options: payStates },
  hasInvoices: true,
  parties: { kind: 'customer', sys: 1 },
  batch: [
    { ...printing, page: 'pages/sales/sale-order-print-select' },
    {
      text: '改为已开票',
      icon: IconReceipt,
      // Carries only the ids; which state the orders end up in is implied by the call's name.
      change: (ids) => ({ of: 'saleOrder', change: { call: 'batch-invoice', ids } }),
      question: (count) => `确定将选中的 ${count} 个订单改为已开票？`,
      done: '批量改票成功',
    },
  ],
}

export const preorders: DocumentKind = {
  label: '预订',
  add: '预订',
  editor: 'pages/sales/preorder-add',
  detail: 'pages/sales/preorder-detail',
  rowHeight: 181,
  // This endpoint takes a list of stores: store 3 is sent as [3], and 0 leaves the field undefined
  // rather than sending [0].
  load: async (request, filter) =>
    toReply(
      await fetchSalePreorderList({
        ...toQuery(request, filter),
        ...toDays(filter),
        storeIds: filter.storeId > 0 ? [filter.storeId] : undefined,
        status: ifChosen(filter.status),
      }),
      toPreorderRow,
    ),
  hasStores: true,
  states: {
    label: '转单状态',
    options: [
      { value: 1, label: '未转销售' },
      { value: 2, label: '已转销售' },
      { value: 0, label: '已作废' },
    ],
  },
  parties: { kind: 'customer', sys: 0 },
  batch: [printAs('sale_order_reserve')],
}

export const saleReturns: DocumentKind = {
  label: '退货',
  add: '退货',
  editor: 'pages/sales/sale-return-add',
  detail: 'pages/sales/sale-return-detail',
  // Returns are narrowed by the salesman's name, where orders use his id. The id still decides: at
  // 0 the name is left out, even if the filter holds one.
  load: async (request, filter) =>
    toReply(
      await fetchSaleReturnList({
        ...toQuery(request, filter),
        ...toMoments(filter),
        ...{ sortField: 'returnDate', sortOrder: 'desc' },
        salesmanName: filter.salesmanId > 0 ? filter.salesmanName : undefined,
        storeId: ifSet(filter.storeId),
      }),
      toReturnRow,
    ),
  hasStores: true,
  parties: { kind: 'customer', sys: 1 },
  batch: [
    printAs('sale_return'),
    {
      text: '批量作废',
      icon: IconBan,
      danger: true,
      change: (ids) => ({ of: 'saleReturn', change: { call: 'batch-void', ids } }),
      // The question names the effect on stock, since voiding a return takes back what it had put
      // there.
      question: (count) => `确定作废选中的 ${count} 张退货单？作废后回补的库存会回滚。`,
      done: '已批量作废',
    },
  ],
}

export const quotes: DocumentKind = {
  label: '报价',
  add: '报价',
  editor: 'pages/sales/sale-quote-add',
  detail: 'pages/sales/sale-quote-detail',
  rowHeight: 169,
  // Neither store nor state goes into this query, and the kind declares no filter for them either.
  load: async (request, filter) =>
    toReply(await fetchSaleQuoteList({ ...toQuery(request, filter), ...toDays(filter) }), toQuoteRow),
  parties: { kind: 'customer', sys: 1 },
  batch: [printAs('quotation')],
}
