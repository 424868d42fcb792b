import { fetchAccounts, presetAccount, withAccount, type AccountChoice } from '@/api/accounts'
import { askFirst } from '@/utils/request-gate'
import { isEditing, type Editor } from './editor-state'

/** The accounts of the document's store. */
export async function loadAccounts(editor: Editor) {
  // No money goes with a quote.
  if (editor.kind.role === 'quote') return
  const isLatest = editor.latest.accounts()
  editor.accountsState = 'loading'
  try {
    const accounts = await askFirst(() => fetchAccounts(editor.storeId))
    if (!isLatest()) return
    const { accountChosen, receiveAccountId, ownAccountName } = editor
    const isBooked = isEditing(editor) && accountChosen
    editor.accounts = isBooked ? withAccount(accounts, receiveAccountId, ownAccountName) : accounts
    editor.accountsState = 'ready'
    pickDefaultAccount(editor)
  } catch (error) {
    if (!isLatest()) return
    console.warn(`[${editor.kind.tag} accounts]`, error)
    editor.accountsState = 'failed'
  }
}

export const findAccount = ({ accounts }: Editor, id: number): AccountChoice | undefined =>
  accounts.find((account) => account.id === id)

/** An account may still come by itself: with the store, which comes first. */
export const isAccountComing = ({ accounts, isStoreComing, accountsState }: Editor): boolean =>
  !accounts.length && (isStoreComing || accountsState === 'loading')

export const getAccountName = (editor: Editor): string =>
  findAccount(editor, editor.receiveAccountId)?.name ?? noAccountText(editor)

export const noAccountText = ({ kind }: Editor): string =>
  kind.role === 'preorder' ? '未选择（订金不入账）' : '未选择'

/** What somebody chose stays, as long as the store has it. */
export function pickDefaultAccount(editor: Editor) {
  const { accountChosen, receiveAccountId } = editor
  if (accountChosen && (!receiveAccountId || findAccount(editor, receiveAccountId))) return
  const { enableDefaultReceiptAccount, defaultReceiptAccountId } = editor.preference
  const preferred = enableDefaultReceiptAccount === 1 ? defaultReceiptAccountId : 0
  editor.accountChosen = false
  editor.receiveAccountId = presetAccount(editor.accounts, preferred)?.id ?? 0
  if (!findAccount(editor, editor.refundAccountId)) editor.refundAccountId = 0
}

export function chooseAccount(editor: Editor, id: number) {
  editor.accountChosen = true
  editor.receiveAccountId = id
}

/** Money goes back the way it comes in, until another account is chosen for it. */
export const refundAccountOf = ({ refundAccountId, receiveAccountId }: Editor): number =>
  refundAccountId || receiveAccountId
