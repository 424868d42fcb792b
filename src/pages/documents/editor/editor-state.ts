import { markRaw, reactive } from 'vue'
import type { AccountChoice } from '@/api/accounts'
import { sourceTypes, type ViewOptions } from '@/api/documents'
import type { PersonChoice } from '@/api/people'
import type {
  DocLine,
  DocView,
  PartyAddress,
  PriceLevel,
  PricedUnit,
  SkuRow,
  Store,
  UserPreference,
  Warehouse,
} from '@/api/records'
import { useLatest } from '@/utils/latest'
import type { Booked, Ending, SaveKind } from '@/utils/saves/saves'
import { isTrackedGoods } from '@/utils/tracking'
import { allocatedQuantity, type BatchAllocation, type DocumentLine } from './document-line'
import { movesStock, type EditorKind, type OpenedBy } from './editor-kinds'

type StoreChoice = Pick<Store, 'id' | 'name'>
type Refusal = Extract<Ending, { state: 'refused' }>

/** One editor: its row of `editor-kinds`, with what only its own page knows. */
export interface EditorSetup<Data = unknown> extends EditorKind {
  /** Fills the editor from the document that `opened` names; false when that didn't come. */
  loadSource(editor: Editor): Promise<boolean>
  /** Reads a saved document of its own kind. */
  fetchOwn(id: number, options: ViewOptions): Promise<DocView<object> | null>
  saveKind: SaveKind<Data>
  /** What is wrong with a line, told after its name; empty when nothing is. */
  findLineProblem?(line: DocumentLine): string
  /** What is wrong with the document, beyond what all editors check; empty when nothing is. */
  findProblem?(editor: Editor): string
  buildData(editor: Editor): Data
  /** The last question before it is sent; false when that has told why it can't be. */
  beforeSend?(editor: Editor): Promise<boolean>
  /** True when it has told a refusal in words of its own. */
  tellRefusal?(refusal: Refusal): boolean
  /** Where a new document's success differs from opening its completion page at once; `id` 0 goes back instead. */
  describeSaved?(booked: Booked): { text: string; id: number; delay: number } | undefined
  /** After another party was chosen. */
  afterParty?(editor: Editor): void
}

export const defaultSettings = {
  enableDualIdentity: false,
  enableStaffCustomerLink: false,
  enableUnitDiscount: false,
  lowPriceAlert: false,
  saleFullPayment: false,
  showGrossProfit: false,
  allowNegativeStock: false,
  quoteRefLatest: true,
  quoteRefCost: false,
  quoteRefPurchase: false,
  quoteRefHistory: false,
  hideQuoteDefault: false,
}

/** The document itself: kept with a save, so that the user finds it again when it is refused. */
const newDocument = () => ({
  /** The shop's, by which its amounts are reckoned. */
  settings: { ...defaultSettings },
  /** They have come, if only once. */
  hasSettings: false,

  /** 0 a customer, 1 a supplier; the id of the other kind is 0. */
  partyKind: 0,
  customerId: 0,
  supplierId: 0,
  partyName: '',
  /** Made by the system, as the walk-in customer is: pays at once. */
  isWalkInParty: false,
  /**
   * The same of a return whose order he had paid: he gets all of it at once, unless another amount is typed. Null until
   * his record has told who he is.
   */
  isPaidBack: false as boolean | null,
  partyLevelId: 0,

  storeId: 0,
  /** The store that an edited document was booked in, which may be closed by now. */
  ownStore: null as StoreChoice | null,
  /** Follows the store. New lines go there. */
  warehouseId: 0,
  salesmanId: 0,
  salesmanName: '',
  /** Epoch seconds. */
  bizDate: 0,
  /** By the user, or by a document that was loaded: the preference applies no more. */
  dateChosenByHand: false,

  lines: [] as DocumentLine[],
  /** Goods that come back in an exchange. */
  returnLines: [] as DocumentLine[],

  /** 0 percent, 1 money. */
  discountType: 0,
  orderDiscountValue: 100,
  discountMoneyValue: 0,
  /**
   * What the goods were saved with: their total and what was left of it. The same part is left of what is there now,
   * until a discount or a total is typed. `before` is what of the goods had gone back already.
   */
  keptShare: null as { goods: number; discounted: number; before: number } | null,
  /**
   * What a preorder takes off its goods, in money and not rounded: less of them are handed over, and less comes off,
   * until a discount or a total is typed.
   */
  orderedDiscount: null as { goods: number; money: number } | null,
  freightValue: 0,
  wipeOn: false,
  wipeAmountValue: 0,
  /** Let off when the money came in, on an order that is there already. */
  collectionDiscount: 0,
  /** What of a preorder's deposit comes off, and what there is of it. */
  depositDeductValue: 0,
  availableDeposit: 0,
  /** Who paid it, as `partyKey` tells. */
  depositParty: '',
  /** Of a preorder that is edited: what orders have taken off its deposit. */
  usedDeposit: 0,
  /** And its goods that orders have taken in part: `place` 2 is the second row of them in this unit. */
  takenGoods: [] as ReadonlyArray<Pick<DocLine, 'skuId' | 'unitId' | 'unitName'> & { place: number }>,
  paidValue: 0,
  /** By the user, or by a document: it follows the due amount no more. */
  paidTyped: false,
  /** Came in beyond what was due, on an order that is there already: it isn't lost when that is edited. */
  overpaid: 0,
  /** What had changed hands when a document was opened to be edited. */
  bookedPaid: 0,

  receiveAccountId: 0,
  /** As an edited document tells it: the account may be closed by now. */
  ownAccountName: '',
  accountChosen: false,
  /** 0 is the receipt account. */
  refundAccountId: 0,
  returnReason: '',
  /** When ordered goods are to come, in epoch seconds; 0 for no day. Shown elsewhere, and kept here. */
  expectedDate: 0,
  remark: '',
  attachments: [] as string[],

  /** What it was made from. */
  sourceType: 0,
  sourceId: 0,
  sourceNo: '',
  /** By line of the preorder: what had been handed over before. */
  transferredBefore: {} as Record<number, number>,
  /** How the document that is edited stood in the service when it was read. */
  readAs: '',
  /** How the document that it is made from stood there. */
  sourceReadAs: '',
  /** Of a return: what goes back once with its order, and still had to when that was read. */
  dueOnce: { freightValue: 0, wipeAmountValue: 0, collectionDiscount: 0 },
  /** What the document had moved when it was opened. */
  bookedLines: [] as DocumentLine[],
  /** Steps of a save that was refused half-way. */
  booked: {} as Record<string, number>,

  enableDelivery: true,
  /** 1 to an address, 2 by express. */
  deliveryType: 1,
  expressNo: '',
  expressCompany: '',
  receiverName: '',
  receiverPhone: '',
  receiverProvince: '',
  receiverCity: '',
  receiverDistrict: '',
  receiverAddress: '',
})

/** Worked out from the document by `computeOrderTotals`. */
const noTotals = () => ({
  goodsTotal: 0,
  totalQuantity: 0,
  returnTotal: 0,
  returnQuantity: 0,
  /** What sold goods come to after the order's discount. */
  discountedGoods: 0,
  /** The same less what comes back. */
  discountedTotal: 0,
  /** What is really wiped off, and sent. */
  wipeAmount: 0,
  receivable: 0,
  /** The sold goods' share of the receivable. */
  saleDue: 0,
  /** What is shown as paid, and sent. */
  paidDisplay: 0,
  /** Null while a cost isn't known. */
  grossProfit: 0 as number | null,
})

/** A variant in the drawer where goods get their quantities. */
export interface SkuDrawerRow {
  skuId: number
  sku: SkuRow | undefined
  /** What the document holds of it already. */
  line: DocumentLine | undefined
  specText: string
  image: string
  unit: PricedUnit
  enableSerial: number
  enableBatch: number
  enableShelfLife: number
  price: number
  priceEdited: boolean
  discount: number
  qty: number
  snList: string[]
  batches: BatchAllocation[]
  costPrice: number | null
  /** Changed in this drawer: only such rows are written. */
  isTouched: boolean
  /** Chosen in its serial drawer: it leaves its line's warehouse for the drawer's. */
  isMoved?: boolean
}

/** Whose serials or batches are being chosen. */
export interface AllocationContext {
  /** The row of the drawer; undefined when opened from the goods picker. */
  row: SkuDrawerRow | undefined
  goodsId: number
  skuId: number
  warehouseId: number
  name: string
  specText: string
  unitName: string
  rate: number
  enableBatch: boolean
  enableShelfLife: boolean
  snList: string[]
  batches: BatchAllocation[]
  /** The line that holds nothing at the moment: it goes when the drawer closes, unless something else was chosen. */
  emptied?: DocumentLine | undefined
}

/** What the document is made with: lists to choose from, open sheets. */
const newSurroundings = () => ({
  /** What a new document begins with is on its way: the party, and the store with what follows from it. */
  isPartyComing: true,
  isStoreComing: true,
  preference: {} as Partial<UserPreference>,
  priceLevels: [] as PriceLevel[],
  retailLevelId: 0,

  stores: [] as StoreChoice[],
  storesState: 'ready' as 'loading' | 'ready' | 'failed',
  /** All of the store's. */
  warehouses: [] as Warehouse[],
  warehousesState: 'ready' as 'loading' | 'ready' | 'failed',
  /** The store was changed and the lines are still to follow. */
  storeChangedByHand: false,
  /** Lines of a loaded document may lie in warehouses that the store doesn't have. */
  pendingWarehouseFix: false,
  salesmanOptions: [] as PersonChoice[],
  salesmenState: 'ready' as 'loading' | 'ready' | 'failed',
  accounts: [] as AccountChoice[],
  accountsState: 'ready' as 'loading' | 'ready' | 'failed',

  /** Every SKU met so far, by id. Never shown by itself, so nothing follows it. */
  skuPool: markRaw(new Map<number, SkuRow>()),
  /** Base units by warehouse and SKU; what is missing isn't known. */
  warehouseStockMaps: {} as Record<number, Record<number, number>>,

  /** The goods picker is open: new lines wait for its confirmation. */
  pickMode: false,
  pendingPicks: [] as DocumentLine[],

  /** From the tap on. */
  isSaving: false,
  isLoadingCosts: false,
  /** Its page is gone: nothing more needs to be asked for. */
  isClosed: false,
  /** A picture is on its way. */
  uploading: false,
  /** The amount box that is being typed in. */
  editingAmountKey: '',
  /** What stood before that: emptied again, the box gives it back. It ends more than the amount that it replaces. */
  beforeTyping: null as Partial<EditorDraft> | null,
  /** The discounted total as it was typed. */
  typedTotal: null as number | null,

  // Sale orders: the customer's addresses.
  addressBook: [] as PartyAddress[],
  addressBookState: 'loading' as 'loading' | 'ready' | 'failed',

  /** Of the document that the editor was opened for. */
  sourceState: 'ready' as 'ready' | 'waiting' | 'loading' | 'failed',

  optionSheetMode: '' as '' | 'store' | 'salesman' | 'warehouse',

  skuDrawerVisible: false,
  /** One line is edited; else goods are added, each variant a row. */
  editedLine: undefined as DocumentLine | undefined,
  drawerGoodsId: 0,
  drawerGoodsName: '',
  drawerImage: '',
  drawerUnits: [] as PricedUnit[],
  drawerUnitId: 0,
  unitChosen: false,
  drawerWarehouseId: 0,
  warehouseChosen: false,
  drawerRemark: '',
  drawerRows: [] as SkuDrawerRow[],

  /** Which of the two drawers is open for `trackingDrawer`. */
  allocating: '' as '' | 'serials' | 'batches',
  trackingDrawer: undefined as AllocationContext | undefined,
})

/** By what the page was opened, and for which document; nothing for a new one. */
export interface Opened {
  by: OpenedBy | ''
  id: number
  /** The lines of a preorder that were picked; all of them when empty. */
  itemIds: number[]
}

type State = ReturnType<typeof newDocument> & ReturnType<typeof noTotals> & ReturnType<typeof newSurroundings>

export interface Editor extends State {
  kind: EditorSetup
  opened: Opened
  /** What a save can't do without may still be on its way. */
  loads: Partial<
    Record<
      'settings' | 'preference' | 'stores' | 'warehouses' | 'accounts' | 'party' | 'customer',
      Promise<void>
    >
  >
  /** Replies for an earlier choice are dropped. */
  latest: Record<'party' | 'warehouses' | 'accounts' | 'addresses', ReturnType<typeof useLatest>>
}

export const createEditor = (kind: EditorSetup, opened: Opened = { by: '', id: 0, itemIds: [] }): Editor =>
  reactive({
    ...newDocument(),
    ...noTotals(),
    ...newSurroundings(),
    kind: markRaw(kind),
    opened,
    loads: markRaw({}),
    latest: markRaw({
      party: useLatest(),
      warehouses: useLatest(),
      accounts: useLatest(),
      addresses: useLatest(),
    }),
    partyKind: kind.side === 'purchase' ? 1 : 0,
    sourceState: opened.by ? 'waiting' : 'ready',
  }) as Editor

/** What the user has entered, to be put back with `Object.assign`. */
export type EditorDraft = ReturnType<typeof newDocument>

export const takeDraft = (editor: Editor): EditorDraft =>
  Object.fromEntries(
    Object.keys(newDocument()).map((key) => [key, editor[key as keyof EditorDraft]]),
  ) as EditorDraft

/** The lines, then what is picked and not confirmed yet. */
export const allLines = ({ lines, pendingPicks }: Pick<Editor, 'lines' | 'pendingPicks'>): DocumentLine[] => [
  ...lines,
  ...pendingPicks,
]

export const isEditing = ({ opened }: Editor): boolean => opened.by === 'id'
export const hasParty = ({ customerId, supplierId }: Editor): boolean => customerId > 0 || supplierId > 0
/** Tells customers and suppliers apart, whose ids may be the same. */
export const partyKey = ({ partyKind, customerId, supplierId }: Editor): string =>
  partyKind === 1 ? `s${supplierId}` : `c${customerId}`
/** The goods come from one document alone. */
export const hasFixedGoods = ({ kind, opened }: Editor): boolean =>
  kind.side === 'sale' && opened.by === 'orderId'
/** What was traded goes back at its own price, not at today's. */
export const isTradedBefore = ({ kind, sourceType }: Editor, line: DocumentLine | undefined): boolean =>
  kind.role === 'return' && sourceType > 0 && !!line?.priceEdited
/** Goods go out and others come back. */
export const isExchange = ({ lines, returnLines }: Editor): boolean =>
  lines.length > 0 && returnLines.length > 0

/** Only a new document can still become one of another kind. */
export const isNewDocument = ({ opened }: Editor): boolean => !opened.by

/** Something would be lost. */
export const isDirty = (editor: Editor): boolean => hasParty(editor) || editor.lines.length > 0

const openedSources: Partial<Record<OpenedBy | '', number>> = {
  orderId: sourceTypes.order,
  preorderId: sourceTypes.preorder,
  quoteId: sourceTypes.quote,
}

/** Known from the start, before the source itself has come. */
const sourceOf = ({ kind, opened, sourceType }: Editor) =>
  kind.sources[sourceType || (openedSources[opened.by] ?? 0)]

export function pageTitle(editor: Editor): string {
  const { kind, opened } = editor
  if (opened.by === 'id') return kind.titles.edit
  if (opened.by === 'copyId') return kind.titles.copy
  return sourceOf(editor)?.title ?? kind.titles.new
}

export function sourceLabel(editor: Editor): string {
  const label = sourceOf(editor)?.label ?? ''
  return label && editor.sourceNo ? `${label}：${editor.sourceNo}` : label
}

/** Whether lines have a warehouse. */
export const hasWarehouses = ({ kind }: Editor): boolean => movesStock(kind)

/**
 * Serials or batches give it its quantity, which may be 0 until they are chosen: always where stock moves, in an offer
 * only once there are some.
 */
export const isTrackedLine = (
  { kind }: Editor,
  line: Pick<DocumentLine, 'enableSerial' | 'enableBatch' | 'enableShelfLife' | 'snList' | 'batches'>,
): boolean => (movesStock(kind) ? isTrackedGoods(line) : allocatedQuantity(line) !== null)
