import { sourceTypes } from '@/api/documents'
import type { ScanEditor } from '@/pages/common/scan-hand-off'

/** The keys by which a page is opened for a document that is there already. */
export type OpenedBy = 'id' | 'copyId' | 'preorderId' | 'quoteId' | 'orderId' | 'fromSaleId'

/** What tells the document editors apart, side by side: data alone. */
export interface EditorKind {
  side: 'sale' | 'purchase'
  role: 'order' | 'return' | 'preorder' | 'quote'
  noun: string
  /** Names the editor in the log. */
  tag: string
  /** Whose scan cart it takes. */
  scanEditor: ScanEditor
  /** Its place among the documents that a new one can still become; empty for those that can't. */
  docType: string
  /** Its name on the completion page. */
  completedAs: string
  /** The first that the page's query holds counts. */
  openedBy: readonly OpenedBy[]
  titles: { new: string; edit: string; copy: string }
  /** What it can be made from, by `sourceType`. */
  sources: Readonly<Record<number, { title: string; label: string }>>
  texts: {
    party: string
    noParty: string
    /** Without lines the sum is called otherwise. */
    total: string
    totalWithoutLines: string
    paid: string
    account: string
    noLines: string
    saved: string
    loadFailed: string
    nothingToEdit: string
    /** Where customers and suppliers stand side by side. */
    noPartyOfBoth?: string
    /** Where the goods have to wait for the party. */
    partyFirst?: string
    /** Where the store can't be changed once there is a source. */
    fixedStore?: string
  }
}

export const editorKinds = {
  saleOrder: {
    side: 'sale',
    role: 'order',
    noun: '销售单',
    tag: 'sale-add',
    scanEditor: 'sale',
    docType: 'sale',
    completedAs: 'sale_order',
    openedBy: ['id', 'copyId', 'preorderId', 'quoteId'],
    titles: { new: '销售开单', edit: '编辑销售单', copy: '复制销售单' },
    sources: {
      [sourceTypes.preorder]: { title: '预订单转销售', label: '关联预订单' },
      [sourceTypes.quote]: { title: '报价单转销售', label: '关联报价单' },
    },
    texts: {
      party: '客户',
      noParty: '请选择客户',
      total: '应收',
      totalWithoutLines: '应退',
      paid: '已收',
      account: '收款账户',
      noLines: '请先扫码添加商品',
      saved: '开单成功',
      loadFailed: '销售单数据加载失败',
      nothingToEdit: '该销售单没有可编辑的商品',
    },
  },
  saleReturn: {
    side: 'sale',
    role: 'return',
    noun: '退货单',
    tag: 'sale-return-add',
    scanEditor: 'sale_return',
    docType: 'return',
    completedAs: 'sale_return',
    openedBy: ['id', 'copyId', 'orderId'],
    titles: { new: '新增退货单', edit: '编辑退货单', copy: '复制退货单' },
    sources: { [sourceTypes.order]: { title: '新增退货单', label: '关联原销售单' } },
    texts: {
      party: '客户',
      noParty: '请选择客户',
      total: '应退',
      totalWithoutLines: '应退',
      paid: '已退',
      account: '退款账户',
      noLines: '请添加商品',
      saved: '保存成功',
      loadFailed: '退货单数据加载失败',
      nothingToEdit: '该退货单没有可编辑的商品',
    },
  },
  purchaseOrder: {
    side: 'purchase',
    role: 'order',
    noun: '进货单',
    tag: 'purchase-add',
    scanEditor: 'purchase',
    docType: '',
    completedAs: 'purchase_order',
    openedBy: ['id', 'copyId', 'preorderId', 'fromSaleId'],
    titles: { new: '进货开单', edit: '编辑进货单', copy: '复制进货单' },
    sources: { [sourceTypes.preorder]: { title: '预订单转进货', label: '关联预订单' } },
    texts: {
      party: '供应商',
      noParty: '请选择供应商',
      noPartyOfBoth: '请选择供应商 / 客户',
      total: '应付',
      totalWithoutLines: '应付',
      paid: '已付',
      account: '付款账户',
      noLines: '请添加商品',
      saved: '开单成功',
      loadFailed: '进货单数据加载失败',
      nothingToEdit: '该进货单没有可编辑的商品',
    },
  },
  salePreorder: {
    side: 'sale',
    role: 'preorder',
    noun: '预订单',
    tag: 'preorder-add',
    scanEditor: 'preorder',
    docType: 'preorder',
    completedAs: 'sale_order_reserve',
    openedBy: ['id', 'copyId', 'quoteId'],
    titles: { new: '新增销售预订', edit: '编辑销售预订', copy: '复制销售预订' },
    sources: { [sourceTypes.quote]: { title: '报价单转销售预订', label: '关联报价单' } },
    texts: {
      party: '客户',
      noParty: '请选择客户',
      noPartyOfBoth: '请选择客户/供应商',
      partyFirst: '请先选择客户，再添加商品',
      total: '合计',
      totalWithoutLines: '合计',
      paid: '订金',
      account: '收款账户',
      noLines: '请添加商品',
      saved: '新增成功',
      loadFailed: '预订单数据加载失败',
      nothingToEdit: '该预订单没有可编辑的商品',
    },
  },
  saleQuote: {
    side: 'sale',
    role: 'quote',
    noun: '报价单',
    tag: 'sale-quote-add',
    scanEditor: 'quote',
    docType: '',
    completedAs: 'sale_quote',
    openedBy: ['id', 'copyId'],
    titles: { new: '新增报价单', edit: '编辑报价单', copy: '复制报价单' },
    sources: {},
    texts: {
      party: '客户',
      noParty: '请选择客户',
      noPartyOfBoth: '请选择客户/供应商',
      partyFirst: '请先选择客户，再添加商品',
      total: '合计',
      totalWithoutLines: '合计',
      paid: '含运费总计',
      account: '收款账户',
      noLines: '请添加商品',
      saved: '新增成功',
      loadFailed: '报价单数据加载失败',
      nothingToEdit: '该报价单没有可编辑的商品',
    },
  },
  purchasePreorder: {
    side: 'purchase',
    role: 'preorder',
    noun: '进货预订单',
    tag: 'preorder-add',
    scanEditor: 'purchase_preorder',
    docType: '',
    completedAs: 'purchase_order_reserve',
    openedBy: ['id', 'copyId'],
    titles: { new: '新增进货预订', edit: '编辑进货预订', copy: '复制进货预订' },
    sources: {},
    texts: {
      party: '供应商',
      noParty: '请选择供应商',
      noPartyOfBoth: '请选择供应商/客户',
      partyFirst: '请先选择供应商，再添加商品',
      total: '合计',
      totalWithoutLines: '合计',
      paid: '订金',
      account: '付款账户',
      noLines: '请添加商品',
      saved: '新增成功',
      loadFailed: '进货预订数据加载失败',
      nothingToEdit: '该进货预订没有可编辑的商品',
    },
  },
  purchaseReturn: {
    side: 'purchase',
    role: 'return',
    noun: '退货单',
    tag: 'purchase-add',
    scanEditor: 'purchase_return',
    docType: '',
    completedAs: 'purchase_return',
    openedBy: ['id', 'copyId', 'orderId'],
    titles: { new: '新增退货单', edit: '编辑退货单', copy: '复制退货单' },
    sources: { [sourceTypes.order]: { title: '新增退货单', label: '原进货单' } },
    texts: {
      party: '供应商',
      noParty: '请选择供应商',
      noPartyOfBoth: '请选择供应商 / 客户',
      fixedStore: '原进货单联动退货，门店不可修改',
      total: '应退',
      totalWithoutLines: '应退',
      paid: '已收退款',
      account: '退款账户',
      noLines: '请添加商品',
      saved: '退货成功',
      loadFailed: '退货单数据加载失败',
      nothingToEdit: '该退货单没有可编辑的商品',
    },
  },
} satisfies Record<string, EditorKind>

/** Orders and returns move stock; preorders and quotes only speak of it. */
export const movesStock = ({ role }: EditorKind): boolean => role === 'order' || role === 'return'

/** Whether the goods leave a warehouse: then there must be enough of them. */
export const takesGoodsOut = (kind: EditorKind): boolean =>
  movesStock(kind) && (kind.side === 'sale') === (kind.role === 'order')

/** A sale tells where its money goes before there are goods; purchases and returns wait for them. */
export const startsWithAccount = ({ side, role }: EditorKind): boolean => side === 'sale' && role === 'order'
