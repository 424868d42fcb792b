import { fetchPeople } from '@/api/people'
import { readUserInfo } from '@/utils/session'
import { isOn, type Editor } from './editor-state'

/** The user first, then the staff, and the salesmen where the shop links them to customers. */
export async function loadSalesmen(editor: Editor) {
  addSalesmen(editor, [])
  try {
    const { sellers } = await fetchPeople({
      enabled: true,
      withSalesmen: isOn(editor.settings.enableStaffCustomerLink),
    })
    addSalesmen(editor, sellers)
  } catch (error) {
    console.warn(`[${editor.kind.tag} staff]`, error)
  }
}

function addSalesmen(editor: Editor, people: Editor['salesmen']) {
  const { userId = 0, realName = '', mobile = '' } = readUserInfo() ?? {}
  const known = userId > 0 ? [{ id: userId, name: realName || mobile || '当前账号' }] : []
  editor.salesmen = [...known, ...people.filter(({ id }) => id !== userId)]
  if (editor.salesmanId || editor.editId || editor.copyId || !known[0]) return
  editor.salesmanId = userId
  editor.salesmanName = known[0].name
}

/** One who has left the shop stays on offer on his own documents. */
export const salesmanOptions = ({ salesmen, salesmanId, salesmanName }: Editor): Editor['salesmen'] =>
  salesmanId > 0 && !salesmen.some(({ id }) => id === salesmanId)
    ? [...salesmen, { id: salesmanId, name: salesmanName || `业务员#${salesmanId}` }]
    : salesmen
