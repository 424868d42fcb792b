import { readUserInfo } from '@/utils/session'
import { fetchMenuTree, type MenuNode } from '@/api/auth'

const ACTIONS = new Set([
  'add',
  'edit',
  'delete',
  'view',
  'detail',
  'list',
  'export',
  'import',
  'print',
  'status',
  'save',
  'remove',
  'bind',
  'assign',
  'sendcode',
])

let loaded = false
/** The latest load counts: rights that arrive after a reset, or another load, belong to the user before. */
let turn = 0
let loading: Promise<boolean> | null = null
const menus = new Set<string>()
const actionsByMenu = new Map<string, Set<string>>()
const allActions = new Set<string>()

const isMainAccount = () => readUserInfo()?.userType === 1

/** Loads what the user may do. While nothing is loaded, everything is allowed: the service decides anyway. */
export async function loadPerms(force = false): Promise<boolean> {
  if (!force && loading) return loading
  if (loaded && !force) return true
  if (isMainAccount()) return (loaded = true)
  return (loading = load(++turn))
}

async function load(mine: number): Promise<boolean> {
  try {
    const reply = await fetchMenuTree()
    if (mine !== turn) return false
    forget()
    menus.add('TenantDashboard')
    walk(Array.isArray(reply) ? reply : reply?.list, '')
    return (loaded = true)
  } catch (error) {
    console.warn('[loadPerms] error', error)
    if (mine === turn) loaded = false
    return false
  } finally {
    if (mine === turn) loading = null
  }
}

function walk(nodes: Array<MenuNode | null> | undefined, menu: string) {
  if (!Array.isArray(nodes)) return
  for (const node of nodes) {
    if (!node) continue
    const { name = '', type = 0 } = node
    const isMenu = type === 1 || type === 2
    if (isMenu && name) {
      menus.add(name)
      if (!actionsByMenu.has(name)) actionsByMenu.set(name, new Set())
    } else if (type === 3 && name) grant(name, menu)
    walk(node.children, isMenu ? name : menu)
  }
}

/** "TenantStoreAdd" within "TenantStore" grants "add"; so does a bare "add". */
function grant(name: string, menu: string) {
  const own = menu && name.length > menu.length && name.startsWith(menu) ? name.slice(menu.length) : name
  const action = own.toLowerCase()
  if (!ACTIONS.has(action)) return
  allActions.add(action)
  if (menu) actionsByMenu.set(menu, (actionsByMenu.get(menu) ?? new Set()).add(action))
}

export const canSeeMenu = (menu: string): boolean => !loaded || isMainAccount() || !menu || menus.has(menu)

export function canDoAction(menu: string, action: string): boolean {
  if (!loaded || isMainAccount() || !action) return true
  const granted = actionsByMenu.get(menu)
  return granted ? granted.has(action) : allActions.has(action) || canSeeMenu(menu)
}

export function resetPermissions() {
  turn += 1
  loaded = false
  loading = null
  forget()
}

function forget() {
  menus.clear()
  actionsByMenu.clear()
  allActions.clear()
}
