import { fetchAllEnabledStores } from '@/api/lists'
import { fetchPackageList } from '@/api/packages'
import { fetchUserPreference } from '@/api/settings'
import { showToast } from '@/platform/feedback'
import { chooseDefaultStore } from '@/store/default-store'
import { takePickedParty } from '@/store/picked-party'
import { addDays, toSeconds } from '@/utils/dates'
import { readId } from '@/utils/fields'
import { requireLogin } from '@/utils/session'
import { enqueueTick } from '@/utils/tick'
import { movesStock, type EditorKind } from './editor-kinds'
import { hasParty, type Editor, type Opened } from './editor-state'
import { addPackageLine, fetchSkus } from './lines'
import { applyParty, awaitRefund, loadPresetCustomer, presetWalkInParty, requirePartyFirst } from './party'
import { loadStaffOptions } from './salesmen'
import { takeCart } from './scanned-goods'
import { loadSettings } from './settings'
import { openSkuDrawer } from './sku-drawer'
import { loadSourceDocument } from './source'
import { selectStore, withOwnStore } from './stores'

type Query = Readonly<Record<string, string>>

export function readOpened({ openedBy }: EditorKind, query: Query): Opened {
  const by = openedBy.find((key) => readId(query[key])) ?? ''
  const itemIds = (query.itemIds ?? '').split(',').map(readId).filter(Boolean)
  return { by, id: by && readId(query[by]), itemIds } as Opened
}

/** What the page was opened with besides a document: taken once. */
export interface Presets {
  customerId: number
  customerSource: number
  goodsId: number
  packageId: number
}

export const readPresets = (query: Query): Presets => ({
  customerId: readId(query.customerId),
  customerSource: readId(query.customerSource),
  goodsId: readId(query.goodsId),
  packageId: readId(query.packageId),
})

/**
 * With every show: what other pages left here, and what may have changed meanwhile. The document that the editor was
 * opened for and the presets come once.
 */
export function onEditorShow(editor: Editor, presets: Presets) {
  if (!requireLogin()) return
  const party = takePickedParty()
  if (party) applyParty(editor, party)
  takeCart(editor)
  void awaitRefund(editor)
  void loadSettings(editor)
  editor.loads.preference = loadPreference(editor)
  editor.loads.party = presetParty(editor, presets).finally(() => (editor.isPartyComing = false))
  // What a sale begins with goes first: its goods can be chosen at once. A document is waited for.
  const pause = editor.sourceState === 'waiting' ? 0 : 200
  const begin = new Promise((start) => enqueueTick(() => setTimeout(start, pause)))
  editor.loads.stores = begin.then(() => loadStores(editor)).finally(() => (editor.isStoreComing = false))
  void begin.then(() => loadRest(editor, presets))
}

async function loadPreference(editor: Editor) {
  try {
    editor.preference = (await fetchUserPreference()) ?? editor.preference
  } catch (error) {
    console.warn(`[${editor.kind.tag} pref]`, error)
  }
  applyDefaultBizDate(editor)
}

/** Days to go from today, by the user's preference. */
const DEFAULT_DAYS: Record<number, number> = { 2: -1, 3: 1 }

export function applyDefaultBizDate(editor: Editor) {
  if (editor.dateChosenByHand) return
  const now = new Date()
  const { kind, preference } = editor
  // Goods that come in or go back to the supplier do so today.
  const isToday = kind.side === 'purchase' && movesStock(kind)
  const days = isToday ? 0 : (DEFAULT_DAYS[preference.saleOrderDefaultDate ?? 1] ?? 0)
  const day = addDays(now, days)
  day.setHours(now.getHours(), now.getMinutes(), now.getSeconds())
  editor.bizDate = toSeconds(day)
}

/** After a failure the next show asks again for the customer that the page was opened for: nobody takes his place. */
async function presetParty(editor: Editor, presets: Presets) {
  const { customerId, customerSource } = presets
  if (!customerId) {
    if (editor.sourceState === 'ready') await presetWalkInParty(editor)
  } else if (hasParty(editor) || (await loadPresetCustomer(editor, customerId, customerSource))) {
    presets.customerId = 0
  }
}

async function loadRest(editor: Editor, presets: Presets) {
  void loadStaffOptions(editor)
  const { goodsId, packageId } = presets
  presets.goodsId = presets.packageId = 0
  if (editor.opened.by || !(goodsId || packageId)) return
  if (editor.kind.texts.partyFirst) await editor.loads.party
  if (!requirePartyFirst(editor)) return
  if (goodsId) await loadPresetGoods(editor, goodsId)
  if (packageId) await loadPresetPackage(editor, packageId)
}

export async function loadStores(editor: Editor) {
  editor.storesState = 'loading'
  try {
    editor.stores = withOwnStore(editor, (await fetchAllEnabledStores()).list)
    editor.storesState = 'ready'
  } catch (error) {
    editor.storesState = 'failed'
    console.warn(`[${editor.kind.tag} stores]`, error)
  }
  await loadSourceDocument(editor)
  const { kind, opened, storeId, stores } = editor
  if (stores.some(({ id }) => id === storeId)) {
    // A document that came back after a refusal has its store, and nothing of the store yet.
    if (!editor.loads.warehouses) selectStore(editor, storeId, false)
    return
  }
  // A quote may have been made for no store.
  if (kind.role === 'quote' && opened.by) return
  // The stores may be known from before: without the preference the goods would leave the wrong one.
  await editor.loads.preference
  const chosen = await chooseDefaultStore(stores, editor.preference.defaultStoreId ?? 0)
  if (chosen > 0 && editor.storeId === storeId) selectStore(editor, chosen, false)
}

async function loadPresetGoods(editor: Editor, goodsId: number) {
  try {
    const [first] = await fetchSkus(editor, goodsId)
    if (first) openSkuDrawer(editor, first)
    else showToast('商品已停用或不存在，请手动选择')
  } catch (error) {
    console.warn(`[${editor.kind.tag} preset goods]`, error)
    showToast('商品加载失败')
  }
}

async function loadPresetPackage(editor: Editor, id: number) {
  try {
    const [found] = (await fetchPackageList({ id, status: 2, page: 1, size: 1 }))?.list ?? []
    if (found) addPackageLine(editor, { ...found, pkgId: id })
    else showToast('套餐已停用或不存在，请手动选择')
  } catch (error) {
    console.warn(`[${editor.kind.tag} preset package]`, error)
  }
}
