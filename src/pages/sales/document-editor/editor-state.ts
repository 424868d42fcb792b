import { markRaw, reactive, shallowReactive } from 'vue'
import type { AccountChoice } from '@/api/accounts'
import type { PersonChoice } from '@/api/people'
import type { PriceLevel, SkuRow, Store, SystemSetting, UserPreference, Warehouse } from '@/api/records'
import type { DocumentLine } from './document-line'
import type { EditorKind } from './editor-kinds'

/** Everything that a document editor knows, for as long as its page is open. Money is in yuan, rounded to cents. */
export interface Editor {
  kind: EditorKind

  /** The shop's switches and the user's defaults; empty until they have come. */
  settings: Partial<SystemSetting>
  preference: Partial<UserPreference>

  // The party: one of the two ids is 0.
  partyKind: 'customer' | 'supplier'
  partyId: number
  partyName: string
  /** Made by the system, such as "零散客户": pays at once. */
  isWalkIn: boolean
  partyLevelId: number
  priceLevels: PriceLevel[]
  retailLevelId: number

  stores: Store[]
  storeId: number
  storeName: string
  /** All enabled warehouses of the store, its own included. */
  warehouses: Warehouse[]
  warehousesLoaded: boolean
  /** New lines go there. */
  warehouseId: number
  /** Lines still have to follow: to the store just chosen, or out of warehouses that are no more. */
  linesToMove: 'none' | 'all' | 'lost'
  salesmen: PersonChoice[]
  salesmanId: number
  salesmanName: string

  /** YYYY-MM-DD */
  bizDate: string
  /** Picked, or a document's own: the user's default day holds no more. */
  dateChosen: boolean

  lines: DocumentLine[]
  /** Goods that come back beside those sold. */
  returnLines: DocumentLine[]
  /** While the goods picker is open, new lines wait here for its confirm. */
  pickMode: boolean
  pendingPicks: DocumentLine[]
  /** Every SKU the editor has met. Not shown, so not tracked. */
  skuPool: Map<number, SkuRow>
  /** Stock in base units, by warehouse and SKU. */
  stocks: Record<number, Record<number, number>>
  /** What the document being edited has taken out already, by warehouse and SKU. */
  heldStock: Map<string, number>

  // What the totals pass works out.
  goodsTotal: number
  totalQuantity: number
  /** Raised by each pass. */
  refreshTick: number
  /** Null while a cost is on its way. */
  grossProfit: number | null
  returnTotal: number
  returnQuantity: number
  discountedTotal: number
  receivable: number
  /** The sold goods' share of it. */
  saleDue: number
  due: number
  paid: number

  // What was typed. Limits hold where it is shown and sent, not here: on the way to 95 a box holds 9.
  /** 0 percent, 1 money. */
  discountType: number
  orderDiscount: number
  discountMoney: number
  /** A return against an order refunds this part of its goods, until a discount is typed. */
  orderShare: number | null
  freight: number
  wipeOn: boolean
  wipeAmount: number
  collectionDiscount: number
  /** Left of the source preorder, and how much of it is used. */
  availableDeposit: number
  depositDeduct: number
  paidTyped: boolean
  paidInput: number

  accounts: AccountChoice[]
  accountsLoaded: boolean
  accountId: number
  /** By hand, or a document's own. */
  accountChosen: boolean
  refundAccountId: number
  refundAccountChosen: boolean
  returnReason: string

  remark: string
  attachments: string[]
  uploading: boolean

  /** What the page was opened for. Only one of the ids is above 0. */
  editId: number
  copyId: number
  sourceType: number
  sourceId: number
  sourceNo: string
  /** A named document must be there before anything is saved. */
  source: 'none' | 'loading' | 'failed' | 'ready'
}

export function createEditor(kind: EditorKind): Editor {
  return reactive<Editor>({
    kind,
    settings: {},
    preference: {},
    partyKind: kind.side === 'sale' ? 'customer' : 'supplier',
    partyId: 0,
    partyName: '',
    isWalkIn: false,
    partyLevelId: 0,
    priceLevels: [],
    retailLevelId: 0,
    stores: [],
    storeId: 0,
    storeName: '',
    warehouses: [],
    warehousesLoaded: false,
    warehouseId: 0,
    linesToMove: 'none',
    salesmen: [],
    salesmanId: 0,
    salesmanName: '',
    bizDate: '',
    dateChosen: false,
    lines: [],
    returnLines: [],
    pickMode: false,
    pendingPicks: [],
    skuPool: markRaw(new Map()),
    stocks: shallowReactive<Editor['stocks']>({}),
    heldStock: markRaw(new Map()),
    goodsTotal: 0,
    totalQuantity: 0,
    refreshTick: 0,
    grossProfit: 0,
    returnTotal: 0,
    returnQuantity: 0,
    discountedTotal: 0,
    receivable: 0,
    saleDue: 0,
    due: 0,
    paid: 0,
    discountType: 0,
    orderDiscount: 100,
    discountMoney: 0,
    orderShare: null,
    freight: 0,
    wipeOn: false,
    wipeAmount: 0,
    collectionDiscount: 0,
    availableDeposit: 0,
    depositDeduct: 0,
    paidTyped: false,
    paidInput: 0,
    accounts: [],
    accountsLoaded: false,
    accountId: 0,
    accountChosen: false,
    refundAccountId: 0,
    refundAccountChosen: false,
    returnReason: '',
    remark: '',
    attachments: [],
    uploading: false,
    editId: 0,
    copyId: 0,
    sourceType: 0,
    sourceId: 0,
    sourceNo: '',
    source: 'none',
  }) as Editor
}

/** The document's lines, then the picks that wait for their confirm: they count already. */
export const allLines = ({ lines, pendingPicks }: Editor): DocumentLine[] =>
  pendingPicks.length ? [...lines, ...pendingPicks] : lines

export const isExchange = ({ lines, returnLines }: Editor): boolean =>
  lines.length > 0 && returnLines.length > 0

export const isNewDocument = ({ editId, copyId, sourceType }: Editor): boolean =>
  !editId && !copyId && !sourceType

/** Something that would be lost. */
export const isDirty = ({ partyId, lines, returnLines }: Editor): boolean =>
  partyId > 0 || lines.length > 0 || returnLines.length > 0

export const isOn = (value: unknown): boolean => value === 1 || value === true
