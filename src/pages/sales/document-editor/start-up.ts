import { fetchAllEnabledStores } from '@/api/lists'
import { fetchSkuAll } from '@/api/goods'
import { loadPriceLevels } from '@/api/price-levels'
import { fetchSystemSetting, fetchUserPreference } from '@/api/settings'
import { showToast } from '@/platform/feedback'
import { takePickedParty } from '@/store/picked-party'
import { addDays, formatDay } from '@/utils/dates'
import { chooseDefaultStore } from '@/utils/default-store'
import { requireLogin } from '@/utils/session'
import type { Editor } from './editor-state'
import { mergeSkuPool } from './lines'
import { applyParty, presetWalkInParty } from './party'
import { setPriceLevels } from './prices'
import { loadSalesmen } from './salesmen'
import { pickDefaultAccount, selectStore } from './stores'
import { computeOrderTotals } from './totals'

/** What an editor adds to the common start: all of it runs once for a page, but the scan cart. */
export interface StartUp {
  /** At every show: what the scanning screens left. */
  takeScans(): void
  /** The document that the page was opened for, once stores and settings are there. */
  loadSource?(): Promise<void>
  /** Who the document is for, when the page was opened for him. */
  presetParty?(): Promise<void>
  /** Goods or a package to begin with. */
  presetGoods?(): Promise<void>
  /** Which of the user's defaults gives the day; 1 is today. */
  defaultDate?(): number
}

/** Runs at every show. What other pages leave is taken each time, the document itself is loaded once. */
export function useStartUp(editor: Editor, steps: StartUp) {
  let isStarted = false

  async function onEditorShow() {
    if (!requireLogin()) return
    const party = takePickedParty()
    if (party) applyParty(editor, party)
    steps.takeScans()
    const isFirst = !isStarted
    isStarted = true
    const settings = loadSettings(editor, steps)
    if (isFirst) {
      void steps.presetParty?.()
      void loadLevels(editor)
    }
    void presetWalkInParty(editor)
    await Promise.all([settings, loadStores(editor)])
    if (isFirst) void startDocument()
    void loadSalesmen(editor)
    if (isFirst) void steps.presetGoods?.()
  }

  /** Also after a failure, by the user's hand. */
  async function startDocument() {
    await steps.loadSource?.()
    await chooseStore(editor)
  }

  return { onEditorShow, startDocument }
}

async function loadSettings(editor: Editor, { defaultDate }: StartUp) {
  const { tag } = editor.kind
  const keep = (name: string) => (error: unknown) => console.warn(`[${tag} ${name}]`, error)
  await Promise.all([
    fetchSystemSetting().then((reply) => reply && void (editor.settings = reply), keep('sys')),
    fetchUserPreference().then((reply) => reply && void (editor.preference = reply), keep('pref')),
  ])
  applyDefaultBizDate(editor, defaultDate?.() ?? editor.preference.saleOrderDefaultDate ?? 1)
  pickDefaultAccount(editor)
  computeOrderTotals(editor)
}

async function loadLevels(editor: Editor) {
  try {
    setPriceLevels(editor, (await loadPriceLevels()).levels)
  } catch (error) {
    console.warn(`[${editor.kind.tag} levels]`, error)
  }
}

async function loadStores(editor: Editor) {
  try {
    editor.stores = (await fetchAllEnabledStores()).list
  } catch (error) {
    console.warn(`[${editor.kind.tag} stores]`, error)
  }
}

async function chooseStore(editor: Editor) {
  const { stores, storeId, preference } = editor
  const current = stores.find(({ id }) => id === storeId)
  if (current) {
    editor.storeName = current.name
    return
  }
  const id = await chooseDefaultStore(stores, preference.defaultStoreId ?? 0)
  if (id > 0 && editor.storeId === storeId) await selectStore(editor, id, false)
}

/** 1 today, 2 the day before, 3 the day after; a day that was chosen stays. */
export function applyDefaultBizDate(editor: Editor, choice: number) {
  if (editor.dateChosen) return
  editor.bizDate = formatDay(addDays(new Date(), choice === 2 ? -1 : choice === 3 ? 1 : 0))
}

export function pickBizDate(editor: Editor, day: string) {
  if (!day) return
  editor.bizDate = day
  editor.dateChosen = true
}

/** The goods that the page was opened for. */
export async function loadPresetGoods(
  editor: Editor,
  goodsId: number,
  openDrawer: (item: { goodsId: number; name: string; image: string }) => void,
) {
  try {
    const rows = ((await fetchSkuAll({ goodsId }))?.list ?? []).filter((sku) => sku.goodsId === goodsId)
    const [first] = rows
    if (!first) return showToast('商品已停用或不存在，请手动选择')
    mergeSkuPool(editor, rows)
    openDrawer({ goodsId, name: first.name, image: first.image })
  } catch (error) {
    console.warn(`[${editor.kind.tag} preset goods]`, error)
    showToast('商品加载失败')
  }
}
