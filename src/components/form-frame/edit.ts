import { reactive, shallowRef } from 'vue'
import type { Extra } from '@/api/call'
import { mergeChanges } from '@/utils/merge-changes'
import { readForEdit, type SaveKind } from '@/utils/saves/saves'
import { readPresent, useRecord } from './record'
import { useSaving, type Refusal } from './saving'

interface Edited<Form, Saved, Data> {
  tag: string
  kind: SaveKind<Data>
  fetch(id: number, extra?: Extra): Promise<Saved | null>
  /** The form of a new one. */
  create(): Form
  read(saved: Saved): Form
  build(form: Form, id: number): Data
  /** Fields that are not merged each by itself with what others have made of the record since `before`. */
  merge?(before: NoInfer<Form>, typed: NoInfer<Form>, now: NoInfer<Form>): Partial<Form>
}

/** The form of a record whose fields stand for themselves: adds one, or edits the one that the page's `id` names. */
export function useEdit<Form extends { name: string }, Saved extends object, Data>({
  tag,
  kind,
  fetch,
  create,
  read,
  build,
  merge,
}: Edited<Form, Saved, Data>) {
  const { isSaving, restored, save, leave } = useSaving<Form>(`${tag} save`)
  const form = reactive(restored?.draft ?? create()) as Form
  /** The record as it was when its editing began. */
  const opened = shallowRef<Saved | null>(null)
  const { id, state, load } = useRecord(`${tag} view`, readForEdit(kind, fetch), (saved) => {
    if (!restored) Object.assign(form, read(saved))
    // What was typed then goes with the record as it was then.
    opened.value = (restored?.read as Saved | null | undefined) ?? saved
  })

  /** An edit replaces the whole record. What was not touched in the form goes back as others have left it since. */
  const follow = (typed: Form, before: Form, now: Form): Form => ({
    ...mergeChanges(before, typed, now, String),
    ...merge?.(before, typed, now),
  })

  const saveForm = (onRefused?: (refusal: Refusal) => void) =>
    save(
      kind,
      async (hold) => {
        const typed = { ...form }
        const before = opened.value
        if (before) hold(typed.name.trim(), typed, before)
        const present = await readPresent(fetch, id, before)
        const draft = before && present.read ? follow(typed, read(before), read(present.read)) : typed
        return { data: build(draft, id), name: draft.name.trim(), draft, ...present }
      },
      onRefused,
    )

  return { id, state, load, form, opened, isSaving, save: saveForm, leave }
}
