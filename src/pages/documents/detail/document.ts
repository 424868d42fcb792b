import { computed, reactive, ref, shallowRef } from 'vue'
import { readDocument, type ViewOptions } from '@/api/documents'
import type { DocView } from '@/api/records'
import { documentChange, type DocumentChange, type DocumentType } from '@/api/saves/document-change'
import { fetchAllWarehouses } from '@/api/warehouses'
import { MOST_PICTURES, splitPictures } from '@/components/attachment-strip/pictures'
import { useShownRecord } from '@/components/detail-frame/record'
import { useChoices } from '@/components/form-frame/choices'
import { useSaving, type Hold } from '@/components/form-frame/saving'
import { confirm, showToast, type ToastIcon } from '@/platform/feedback'
import type { Route } from '@/routes'
import { openPage, type PageQuery } from '@/utils/navigation'
import type { DataDomain } from '@/utils/page-return'
import type { ShownDocument } from './shown'

/** What tells the detail page of one type of document from the others. */
export interface DocumentDetailKind<T> {
  type: DocumentType
  title: string
  /** Names a missing id: "订单". */
  noun: string
  tag: string
  domains: DataDomain[]
  fetch(id: number, options?: ViewOptions): Promise<DocView<T> | null>
  show(record: T, warehouseName: (id: number) => string): ShownDocument
  print: { page: Route; query?: PageQuery }
  editor: Route
  voiding: {
    title: string
    content: string
    /** What else the user should know of this one, told first; empty for most. */
    note?(record: T): string
    call: 'void' | 'status'
    /** Why it can't be voided any more; empty when it can. */
    refusal(record: T): string | Promise<string>
  }
}

export function useDocument<T extends { attachments?: string; items?: unknown }>(
  kind: DocumentDetailKind<T>,
) {
  const record = shallowRef<T | null>(null)
  const read = async (id: number, options?: ViewOptions) => readDocument(await kind.fetch(id, options))
  /** Other counters write too: a copy that is held is shown only until the service has answered. */
  async function readNow(recordId: number) {
    record.value ??= await read(recordId, { held: true })
    const reply = read(recordId, { fresh: true })
    // Behind it in the queue: what stands beside the goods can wait.
    void warehouses.load()
    return reply
  }
  const take = (reply: T) => {
    // What hangs on it is read again with each change.
    if (JSON.stringify(reply) !== JSON.stringify(record.value)) record.value = reply
  }
  const shownRecord = useShownRecord(kind.noun, kind.domains, kind.tag, readNow, take)
  const { id, state: reading, isObsolete, load } = shownRecord
  /** What is shown stays while it is read again, and when that fails, as long as it holds. */
  const state = computed(() => {
    // The first to look at it may have been no part of the page, which would stay blank.
    if (record.value && !shown.value) throw new Error('the document can’t be shown')
    return record.value && !isObsolete.value && reading.value !== 'missing' ? 'ready' : reading.value
  })

  const warehouses = useChoices(`${kind.tag} warehouses`, () => fetchAllWarehouses(-1, 1))
  const warehouseName = (warehouseId: number) =>
    warehouses.list.find((warehouse) => warehouse.id === warehouseId)?.name || '--'
  const shown = computed((): ShownDocument | null =>
    record.value ? kind.show(record.value, warehouseName) : null,
  )

  const { isSaving, save } = useSaving(kind.tag)

  /** What a write rests on comes from the service; null when it doesn't come, which is told. */
  async function readAnew(): Promise<T | null> {
    try {
      const fresh = await read(id, { fresh: true })
      if (fresh) take(fresh)
      return fresh
    } catch (error) {
      console.warn(`[${kind.tag}]`, error)
      return null
    }
  }

  type Change = DocumentChange['change']

  /** Busy until the change is seen. What rests on the record as it is now reads it by what `take` is given. */
  async function change(
    take: (readFor: (call: Change['call']) => Promise<T | null>) => Promise<Change | null> | Change | null,
    done: string,
    icon: ToastIcon = 'none',
    /** Stands before the reason of a refusal. */
    failed = '',
  ): Promise<boolean> {
    const takeChange = async (hold: Hold) => {
      const name = shown.value?.no ?? ''
      const taken = await take((call) => {
        // Should the program end meanwhile, the next run tells that nothing was sent.
        hold(name, undefined, null, { of: kind.type, change: { call } })
        return readAnew()
      })
      const data = taken && { of: kind.type, change: taken }
      return data && { data, name, read: record.value, isCompared: true }
    }
    const saved = await save(documentChange, takeChange, ({ message }) => showToast(failed + message))
    if (!saved) return false
    await load(done)
    isSaving.value = false
    showToast(done, { icon })
    return true
  }

  const voidDocument = () =>
    change(
      async (readFor) => {
        const { title, content, note, call, refusal } = kind.voiding
        const more = (record.value && note?.(record.value)) ?? ''
        if (!(await confirm({ title, content: more + content }))) return null
        const fresh = await readFor(call)
        const reason = fresh && (await refusal(fresh))
        if (reason) showToast(reason)
        if (!fresh || reason) return null
        return call === 'void' ? { call, id } : { call, id, status: 0 }
      },
      '已作废',
      'success',
    )

  /** What somebody else wrote meanwhile is read here before it is replaced. */
  const setRemark = (text: string, done = '已保存', remark = text.trim()) =>
    change(
      async (readFor) => {
        const before = shown.value?.remark
        if (!(await readFor('update-remark'))) return null
        const now = shown.value?.remark
        if (now !== before) {
          showToast(`备注刚在别处改为“${now}”，再次保存将替换它`, { duration: 3000 })
          return null
        }
        return { call: 'update-remark', id, remark }
      },
      done,
      'success',
    )

  /** The service replaces the whole list: what others added meanwhile stays in it. */
  const setPictures = (pictures: string[]) => {
    const before = shown.value?.pictures ?? []
    const added = pictures.filter((path) => !before.includes(path))
    return change(
      async (readFor) => {
        const fresh = await readFor('update-attachments')
        if (!fresh) return null
        const kept = splitPictures(fresh.attachments).filter(
          (path) => pictures.includes(path) || !before.includes(path),
        )
        const all = [...kept, ...added]
        if (added.length && all.length > MOST_PICTURES) {
          showToast(`最多上传 ${MOST_PICTURES} 个附件`)
          return null
        }
        return { call: 'update-attachments', id, attachments: all.join(',') }
      },
      added.length ? '附件已保存' : '已删除',
      'none',
      '附件保存失败：',
    )
  }

  const open = (route: Route, query: PageQuery) => void (id > 0 && openPage(route, query))
  const isSharing = ref(false)

  return reactive({
    ...{ kind, id, state, record, shown, isBusy: isSaving, isSharing },
    ...{ load, change, readAnew, voidDocument, setRemark, setPictures, open },
    print: () => open(kind.print.page, { id, ...kind.print.query }),
    edit: () => open(kind.editor, { id }),
    share() {
      if (!shown.value) return showToast('单据未加载完成')
      isSharing.value = true
    },
  })
}

/** What the page that shows it needs; whatever its record is. */
export type OpenDocument = Omit<
  ReturnType<typeof useDocument<{ attachments?: string; items?: unknown }>>,
  'kind' | 'record' | 'readAnew'
> & { kind: Pick<DocumentDetailKind<unknown>, 'title' | 'type'> }
