import { fetchPeople, type PersonChoice } from '@/api/people'
import { readUserInfo } from '@/utils/session'
import type { Editor } from './editor-state'

/** These have their own salesman, or none. */
const TAKEN_OVER = ['id', 'copyId', 'orderId']

/** The user himself first; he sells what he writes down, until another is chosen. */
function addSalesmanOptions(editor: Editor, people: readonly PersonChoice[]) {
  const { userId = 0, realName, mobile } = readUserInfo() ?? {}
  const me = userId > 0 ? [{ id: userId, name: realName || mobile || '当前账号' }] : []
  editor.salesmanOptions = [...me, ...people.filter(({ id }) => id !== userId)]
  if (editor.salesmanId || TAKEN_OVER.includes(editor.opened.by)) return
  editor.salesmanId = userId
  editor.salesmanName = me[0]?.name ?? ''
}

/** The staff, and the salesmen where the shop links them to customers. */
export async function loadStaffOptions(editor: Editor) {
  if (!editor.salesmanOptions.length) addSalesmanOptions(editor, [])
  editor.salesmenState = 'loading'
  try {
    // What a save waits for comes with the store: the others who might sell can come after it.
    await editor.loads.stores
    if (editor.isClosed) return
    const withSalesmen = editor.settings.enableStaffCustomerLink
    addSalesmanOptions(editor, (await fetchPeople({ enabled: true, withSalesmen })).sellers)
    editor.salesmenState = 'ready'
  } catch (error) {
    editor.salesmenState = 'failed'
    console.warn(`[${editor.kind.tag} staff]`, error)
  }
}

/** Who has left the shop still stands on his documents. */
export const listSalesmen = ({ salesmanOptions, salesmanId: id, salesmanName }: Editor): PersonChoice[] =>
  !id || salesmanOptions.some((option) => option.id === id)
    ? salesmanOptions
    : [...salesmanOptions, { id, name: salesmanName || `业务员#${id}` }]
