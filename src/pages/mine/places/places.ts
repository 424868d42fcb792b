import { computed, reactive, ref, shallowRef } from 'vue'
import type { PagedList } from '@/api/records'
import { fetchShopParts, type ShopPart } from '@/api/lists'
import { useSaving } from '@/components/form-frame/saving'
import { useListPage } from '@/components/list-page/list-page'
import { usePagedList, type PagedList as ShownList } from '@/components/paged-list/paged-list'
import { confirm, showToast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { canDoAction, loadPerms } from '@/store/perm'
import { readHalfHourCache, writeHalfHourCache } from '@/utils/half-hour-cache'
import { useLatest } from '@/utils/latest'
import { countWrites } from '@/utils/page-return'
import type { SaveKind } from '@/utils/saves/saves'

interface Row {
  id: number
}

export const ANY_STATUS = -1

/** What stores, warehouses and staff differ in. */
export interface PlaceKind<Place extends Row, Form extends Row, Body extends Row> {
  name: ShopPart
  noun: string
  /** Their menu, by which rights are given. */
  menu: string
  fetch(page: number, pageSize: number, keyword: string, status: number): Promise<PagedList<Place> | null>
  nameOf(place: Place): string
  blank(): Form
  /** The form of a record as the service has it. */
  toForm(place: Place): Form | Promise<Form>
  /** What is sent. A text says what is missing. */
  toBody(form: Form): Body | string
  save: SaveKind<Body>
  deletion: SaveKind<Row>
  /** Why none may be deleted while there are `count` in all. */
  keep?(count: number): string
}

/**
 * One list with a form sheet: finds, adds, changes and deletes what a shop consists of. The first page is kept for
 * half an hour, or until something of the shop is written.
 */
export function usePlaces<Place extends Row, Form extends Row, Body extends Row>(
  kind: PlaceKind<Place, Form, Body>,
) {
  const { name, noun } = kind
  const status = ref(ANY_STATUS)
  /** How many there are without search and filter; -1 until that is known. */
  const count = ref(-1)

  const cacheName = `shop:${name}:list`
  const list: ShownList<Place> = usePagedList<Place>({
    tag: `${name} list`,
    domains: ['shop'],
    key: ({ id }) => id,
    async load({ page, pageSize, keyword }): Promise<PagedList<Place> | null> {
      const isWhole = page === 1 && !keyword && status.value === ANY_STATUS
      if (!isWhole) return kind.fetch(page, pageSize, keyword, status.value)
      const held = list.refreshing ? null : readPage(cacheName)
      const writes = countWrites(['shop'])
      const reply = held ?? (await kind.fetch(page, pageSize, '', ANY_STATUS))
      if (!reply) return null
      count.value = reply.total
      // A reply from before a write must not outlive it.
      if (!held && writes === countWrites(['shop'])) writeHalfHourCache(cacheName, JSON.stringify(reply))
      return reply
    },
  })
  const page = useListPage({ list })

  const readPage = (key: string) => {
    try {
      return JSON.parse(readHalfHourCache(key)) as PagedList<Place> | null
    } catch {
      return null
    }
  }

  // --- Rights ---

  const rights = reactive({ add: true, edit: true, delete: true })
  onPageShow(() => {
    void loadPerms().then(() => {
      for (const action of ['add', 'edit', 'delete'] as const) rights[action] = canDoAction(kind.menu, action)
    })
  })

  // --- The form ---

  const { isSaving, save } = useSaving(`${name} save`)
  const sheet = reactive({
    isOpen: false,
    /** A record that is changed must have arrived. */
    state: 'ready' as 'ready' | 'loading' | 'failed',
    isNew: true,
  })
  const form = shallowRef(reactive(kind.blank()) as Form)
  const edited = shallowRef<Place | null>(null)
  /** As the service had it when its form was filled. */
  let opened: Place | null = null
  const latest = useLatest()

  function show(filled: Form) {
    form.value = reactive(filled) as Form
    sheet.state = 'ready'
  }

  function add() {
    if (isSaving.value) return
    latest()
    opened = null
    show(kind.blank())
    sheet.isNew = sheet.isOpen = true
  }

  /** Colleagues change records too: what is shown in the list may be half an hour old. */
  async function edit(place: Place) {
    if (isSaving.value || !rights.edit) return
    const isLatest = latest()
    edited.value = place
    sheet.isNew = false
    sheet.isOpen = true
    sheet.state = 'loading'
    try {
      const now = (await fetchShopParts<Place>(name)).find(({ id }) => id === place.id)
      const filled = now && (await kind.toForm(now))
      if (!isLatest()) return
      if (filled) {
        opened = now
        return show(filled)
      }
      sheet.isOpen = false
      showToast(`该${noun}已被删除`)
      void list.renew()
    } catch (error) {
      console.warn(`[${name} view]`, error)
      if (isLatest()) sheet.state = 'failed'
    }
  }

  async function submit() {
    if (sheet.state !== 'ready' || !sheet.isOpen) return
    const saved = await save(kind.save, () => {
      const body = kind.toBody(form.value)
      if (typeof body !== 'string')
        return { data: body, name: kind.nameOf(body as unknown as Place), read: opened }
      showToast(body)
      return null
    })
    isSaving.value = false
    if (!saved) return
    sheet.isOpen = false
    showToast('保存成功', { icon: 'success' })
  }

  function close() {
    if (!isSaving.value) sheet.isOpen = false
  }

  // --- Deleting ---

  async function remove(place: Place) {
    const reason = kind.keep?.(count.value)
    if (reason) return showToast(reason)
    if (isSaving.value) return
    const called = kind.nameOf(place)
    const isSure = await confirm({
      title: '提示',
      content: `确定删除${noun}「${called}」吗？`,
      confirmText: '删除',
      confirmColor: 'var(--danger)',
    })
    if (!isSure) return
    const saved = await save(kind.deletion, () => ({ data: { id: place.id }, name: called }))
    isSaving.value = false
    if (!saved) return
    showToast('已删除', { icon: 'success' })
    // Gone at once, whatever becomes of reading the list again.
    list.rows = list.rows.filter(({ id }) => id !== place.id)
  }

  const title = computed(() => `${sheet.isNew ? '新增' : '编辑'}${noun}`)
  const retry = () => edited.value && void edit(edited.value)

  return {
    page,
    list,
    status,
    count,
    rights,
    sheet,
    title,
    form,
    isSaving,
    add,
    edit,
    retry,
    submit,
    close,
    remove,
  }
}
