/*
 * Runs the editing of one order, from its first show to its save, for the kind it is given. One
 * reactive order is shared by the goods entry, the place, the warehouses and the operators, so it
 * is filled in place and not replaced. The first show with a login starts it from a restored
 * draft, a saved record or a blank order. Saving then waits for late choices, checks the order,
 * settles the recipe's counts and others' changes, and builds the body.
 */
import { computed, reactive, ref, watch } from 'vue'
import { accountLabel } from '@/api/accounts'
import { fetchBomList, fetchBomView } from '@/api/inventory'
import type { RecipeRow } from '@/api/records'
import { assemblySave, disassemblySave, fetchOwnOrders } from '@/api/saves/assembly'
import { factsOfDocument } from '@/api/saves/recognise'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { useNewDay } from '@/components/date-field/new-day'
import { useSellers } from '@/components/documents/sellers'
import { usePlace } from '@/components/documents/use-place'
import { useChoices } from '@/components/form-frame/choices'
import { takeOthersChanges } from '@/components/form-frame/others-changes'
import { useRecord } from '@/components/form-frame/record'
import { useSaving } from '@/components/form-frame/saving'
import { showToast } from '@/platform/feedback'
import { onPageShow, usePage } from '@/platform/pages'
import { dayStartSeconds } from '@/utils/dates'
import { useLatest } from '@/utils/latest'
import { goBackToPage } from '@/utils/navigation'
import { readForEdit } from '@/utils/saves/saves'
import { requireLogin } from '@/utils/session'
import { readers } from './documents'
import type { OrderKind } from './kinds'
import {
  applyRecipe,
  buildAssembly,
  buildDisassembly,
  findProblem,
  newOrder,
  readOrder,
  type Order,
} from './order'
import { toRecipe } from './recipe'
import { confirmRecipeCounts } from './recipe-counts'
import { useGoodsEntry } from './use-goods-entry'
import { useWarehouses } from './use-warehouses'

/** What the editor of assemblies and the one of disassemblies do. */
export function useOrderEditor(kind: OrderKind) {
  const page = usePage()
  const order = reactive(newOrder())
  const entry = useGoodsEntry(kind, order)
  const place = usePlace(kind.name, order)
  const warehouses = useWarehouses(order)
  const operators = useSellers(kind.name, order, { noun: '员工', everybody: true })
  const renewDay = useNewDay(order)
  const { isSaving, restored, save, leave } = useSaving<Order>(`${kind.name} save`)

  const { saveKind, build } =
    kind.name === 'assembly'
      ? { saveKind: assemblySave, build: buildAssembly }
      : { saveKind: disassemblySave, build: buildDisassembly }
  const { view: fetch } = readers[kind.name]

  // readOrder gives a value for each field of an order, so assigning it leaves nothing behind from
  // what stood there before.
  const record = useRecord(
    `${kind.name} view`,
    readForEdit(saveKind, fetch),
    (saved) => void Object.assign(order, readOrder(saved)),
  )

  /** An order may lack its store: the one of its warehouse. */
  async function findStore() {
    // A store that is already there is kept. If the warehouse is unknown or the list fails, the
    // store stays 0 and findProblem asks for one at saving.
    if (order.storeId > 0 || order.warehouseId <= 0) return
    try {
      const known = (await fetchEnabledWarehouses()).find(({ id }) => id === order.warehouseId)
      order.storeId = known?.storeId ?? 0
    } catch (error) {
      console.warn('[assembly wh]', error)
    }
  }

  /** By these a new order that gets lost is told from its like. They are read while the user types. */
  let own: Promise<number[] | undefined> | undefined
  function readOwn() {
    // A saved order has its id to be known by, so own stays undefined for it. A failed read gives
    // undefined too, so that awaiting it in submit can't throw.
    if (record.id) return
    own = fetchOwnOrders(kind.name, dayStartSeconds(order.date))
      .then((rows) => rows.map(({ id }) => id))
      .catch(() => undefined)
  }
  watch(() => order.date, readOwn)

  async function start() {
    // The watch runs on a change of date and not at the beginning, so the first read is made here.
    readOwn()
    if (restored) {
      Object.assign(order, restored.draft)
      record.state.value = 'ready'
    } else if (record.id) {
      // A failed load ends the start here; retry calls start again, from the top.
      await record.load()
      if (record.state.value !== 'ready') return
      await findStore()
    }
    operators.presetUser()
    void operators.source.load()
    await place.start()
    if (order.storeId <= 0) warehouses.load()
  }

  // Set after the login check, so a show without a login leaves the start to a later one. Scanned
  // goods are taken at each show that passes the check.
  let isStarted = false
  onPageShow(() => {
    if (!requireLogin()) return
    if (!isStarted) void start()
    isStarted = true
    entry.takeScanned()
  })

  // --- Recipes ---

  const recipes = useChoices<RecipeRow>(
    'bom list',
    async () => (await fetchBomList({ page: 1, pageSize: 100 }))?.list ?? [],
  )
  const latestRecipe = useLatest()
  const isApplying = ref(false)

  async function takeRecipe(id: number) {
    const isLatest = latestRecipe()
    isApplying.value = true
    try {
      const recipe = await fetchBomView(id)
      // A recipe that comes late is dropped if another was chosen since, or if saving has begun,
      // as it would change the order under the save.
      if (!isLatest() || !recipe || isSaving.value) return
      applyRecipe(order, recipe)
      showToast('已带入配方')
    } catch (error) {
      console.warn('[bom view]', error)
    } finally {
      // An earlier call that ends late must not clear the flag while the newer one still runs.
      if (isLatest()) isApplying.value = false
    }
  }

  // --- Saving ---

  const account = computed(() => {
    const chosen = place.accounts.value.list.find(({ id }) => id === order.accountId)
    return chosen ? accountLabel(chosen) : order.accountName
  })

  /** What is saved, as it stands at the tap. A quick order is done before its store, warehouses and account have come. */
  async function takeOrder(): Promise<Order | null> {
    renewDay()
    // The check below needs the store and the warehouses, so both waits come before it.
    await place.settle()
    await warehouses.choices.value.load()
    let problem = findProblem(kind, order)
    if (!problem && warehouses.choices.value.hasFailed) problem = '仓库加载失败，请重试'
    if (problem) showToast(problem)
    if (problem) return null
    // Asked last, when nothing else stands in the way. With a recipe for 1 that takes 2 of a part,
    // an order for 10 may set that part to 20; this tap then saves nothing, and the next one isn't
    // asked again.
    const isConfirmed = await confirmRecipeCounts(kind, order)
    // What was counted anew is to be seen.
    if (!isConfirmed) entry.showsParts.value = true
    return isConfirmed ? order : null
  }

  async function submit() {
    const saved = await save(saveKind, async (hold) => {
      hold(order.whole?.goodsName ?? '', order)
      const draft = await takeOrder()
      if (!draft) return null
      const opened = draft.saved?.record ?? null
      // Built with an empty account name, so the label shown to the user makes no difference
      // between the orders described.
      const describe = (one: Order) => factsOfDocument(build(one, ''))
      const edited = { page, draft, opened, fetch, read: readOrder, build: describe }
      const present = await takeOthersChanges(edited)
      if (!present) return null
      // Made after others' changes are dealt with, from the same draft as the order itself.
      const recipe = draft.isRecipe ? toRecipe(draft, draft.remark) : null
      const data = { order: build(draft, account.value), recipe }
      const name = draft.whole?.goodsName ?? ''
      return { data, name, draft, ...present, known: await own }
    })
    if (saved) leave('已保存', () => goBackToPage(`/pages/inventory/${kind.name}`), 700)
  }

  return {
    order,
    state: record.state,
    isEdited: record.id > 0,
    retry: start,
    entry,
    place,
    account,
    warehouses,
    operators,
    recipes,
    isApplying,
    takeRecipe,
    isSaving,
    submit,
  }
}
