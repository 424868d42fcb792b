/*
 * Ties the rows of an income or expense draft to the accounts of its store, with no account on two
 * rows. The store's list arrives through useDocumentStore; when it changes, the first row gets an
 * account if it has none. Rows are changed in the draft itself, so the caller's form sees them at
 * once.
 */
import { watch } from 'vue'
import { withAccount } from '@/api/accounts'
import { useDocumentStore } from '@/components/documents/document-store'
import { showToast } from '@/platform/feedback'
import { changeStore, newLine, type OtherDraft, type OtherLine } from './document'

/** The store of a document, and the accounts there that share its amount. */
export function useAccountLines(draft: OtherDraft) {
  const store = useDocumentStore(
    'other',
    draft,
    (list, storeId) => {
      const { saved } = draft
      const name = store.stores.list.find(({ id }) => id === storeId)?.name
      // An account without a store text stays, and so do all while the store's name isn't known.
      const ofStore = list.filter(({ storeText }) => !storeText || !name || storeText === name)
      // The accounts of the saved lines count only while the draft is in the store it was saved
      // with.
      const own = saved?.storeId === storeId ? saved.lines : []
      return own.reduce(
        (all, { accountId, accountName }) => withAccount(all, accountId, accountName),
        ofStore,
      )
    },
    (storeId, storeName) => changeStore(draft, storeId, storeName || `门店${storeId}`),
  )
  const { accounts } = store

  /** What no other row has taken. */
  const choicesOf = (line: OtherLine) =>
    accounts.value.list.filter(({ id }) => !draft.lines.some((one) => one !== line && one.accountId === id))

  function chooseAccount(line: OtherLine, id: number) {
    if (draft.lines.some((one) => one !== line && one.accountId === id))
      return showToast('该账户已有一条金额，不能重复选择')
    line.accountName = accounts.value.list.find((account) => account.id === id)?.name ?? ''
    line.accountId = id
  }

  /** The first row begins with the first account. */
  function presetAccount() {
    const [first] = draft.lines
    const account = first && !first.accountId ? choicesOf(first)[0] : undefined
    if (first && account) chooseAccount(first, account.id)
  }
  watch(() => accounts.value.list, presetAccount)

  function addLine() {
    if (!draft.lines.at(-1)?.amount) return showToast('请先填写上一行金额')
    const { list } = accounts.value
    // Without the check of length, an empty list would pass every() and be reported as used up.
    if (list.length && list.every(({ id }) => draft.lines.some(({ accountId }) => accountId === id)))
      return showToast('本门店账户已全部添加，如需更换请先删除某行')
    draft.lines.push(newLine())
  }

  function removeLine(at: number) {
    if (draft.lines.length > 1) return draft.lines.splice(at, 1)
    // The last row is replaced, not removed, so one is left to type in. The watch answers only a
    // new list, hence the call that presets its account.
    draft.lines = [newLine()]
    presetAccount()
  }

  return { ...store, choicesOf, chooseAccount, addLine, removeLine }
}
