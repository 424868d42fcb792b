/*
 * Describes printing a document and sharing documents or goods by code. `PrintSetting` bundles the
 * templates, cloud printers and printer bindings, while a `PrintTaskBody` carries the content for
 * a single printer. On the sharing side, a `ShareCodeBody` names what to share, and
 * `ShareCodeView` holds what a code opens. `SharedGoods` serves both that view and `SharePricing`,
 * so a change to it reaches both.
 */
import type { Flag, Named, Paging } from './common'

export interface PrintTemplate {
  id: number
  name: string
  spec: string
  docType: string
  docLabel: string
  /**
   * Either form is allowed, so a strict comparison with `true` misses a numeric flag.
   */
  isDefault: Flag | boolean
}

export interface CloudPrinter {
  id: number
  name: string
  devName: string
  devid: string
  /** "online", else off line. */
  onlineState: string
  onlineStateText: string
  deviceStatusText: string
  /** 1 cloud printer, 2 print box. */
  classify: number
  classifyText: string
  /** 0 other, 1 receipt or dot-matrix, 2 label. */
  effectPtype: number
  ptypeText: string
  pwidth: number
  pheight: number
  isDefault: Flag | boolean
}

export type PrinterType = 'a4' | 'dot_matrix' | 'receipt' | 'label'

export interface PrinterBinding {
  printerType: PrinterType
  cloudPrinterId: number
  cloudPrinterName: string
  printerName: string
}

export interface PrintSetting {
  docTypes: Array<{ key: string; label: string }>
  templates: PrintTemplate[]
  cloudPrinters: CloudPrinter[]
  printerSettings: PrinterBinding[]
  swaiotEnabled: boolean
}

export interface PrintTemplateDetail {
  paperType: string
  paperWidth: number
  paperHeight: number
  marginTop: number
  marginBottom: number
  marginLeft: number
  marginRight: number
  designData: string
}

/**
 * `scene` and `contentType` are literal types; an object built in a variable first widens them to
 * string and number and no longer fits unless typed.
 */
export interface PrintTaskBody {
  printerId: number
  scene: 'doc'
  docType: string
  bizId: number
  bizNo: string
  title: string
  contentType: 5
  content: string
  pcopy: number
}

/** 3 and 4 are failures. */
export interface PrintTaskResult {
  state: number
  taskMsg: string
}

export interface ShareCode {
  code: string
  expireAt: number
  path: string
}

/**
 * Both `id` and `ids` are required whatever `bizType` is; the compiler doesn't say which one
 * counts.
 */
export interface ShareCodeBody {
  bizType: 'doc' | 'goods'
  docType: string
  id: number
  ids: string
  extra: string
  expireDays: number
}

export interface SharedDocument {
  docType: string
  docId: number
  shopName: string
  shopPhone: string
  shopLogo: string
  docTitle: string
  partyName: string
  orderNo: string
  billDateText: string
  totalLabel: string
  totalText: string
  paidLabel: string
  paidText: string
  itemQtyText: string
  items: Array<{
    name: string
    spec: string
    barcode: string
    image: string
    qtyText: string
    qty: number
    unit: string
    priceText: string
    price: number
    amountText: string
    amount: number
  }>
}

export interface SharedGoods {
  id: number
  name: string
  image: string
  spec: string
  unitName: string
  enableMultiSpec: Flag
  priceMin: number
  priceMax: number
  priceText: string
  specNames?: string
  /**
   * Not tied to `enableMultiSpec` by the type, so readers must cope with a missing list even when
   * that flag is set.
   */
  skus?: Array<{
    skuKey: string
    image: string
    barcode: string
    units: Array<{ unitId: number; unitName: string; barcode: string; price: number }>
  }>
}

/** What a share code shows: a document or goods. */
export interface ShareCodeView {
  /**
   * Every field is optional and nothing rules out `doc` and `goods` together, so test which one is
   * present before reading it.
   */
  docType?: string
  docId?: number
  doc?: SharedDocument
  goods?: {
    showPrice: Flag
    levelId: number
    levelName: string
    customerName: string
    fromName: string
    shopPhone: string
    shopLogo: string
    items: SharedGoods[]
  }
}

export interface CloudPrinterBody {
  devid: string
  /** The check code on the device. */
  key: string
  name: string
  classify: number
  pwidth: number
  pheight: number
  ptype: number
}

export interface PaperSize extends Named {
  widthMm: number
  heightMm: number
}

/** One document that was shared. */
export interface ShareRecord {
  id: number
  docTitle: string
  partyName: string
  orderNo: string
  totalText: string
  /** 1 valid, 0 cancelled; an expired one stays 1. */
  status: number
  /**
   * Expiry leaves `status` untouched, so whether a share has run out must be read from this time.
   */
  expireAt: number
  viewCount: number
  lastViewAt: number
  createTime: number
}

export interface ShareRecordQuery extends Paging {
  docType?: string
  /** -1 all. */
  status?: number
  keyword?: string
}

export interface ShareViews {
  list: Array<{ viewerName: string; createTime: number }>
  total: number
  lastViewAt: number
}

/** What goods would cost in a share. */
export interface SharePricing {
  levelId: number
  levelName: string
  items: SharedGoods[]
}
