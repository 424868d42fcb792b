import { beforeEach, expect, test, vi } from 'vitest'
import { readUserInfo } from '@/utils/session'
import { sendRequest } from '@/utils/request'
import { canDoAction, canSeeMenu, loadPerms, resetPermissions } from './perm'

vi.mock('@/utils/request', () => ({ sendRequest: vi.fn() }))
vi.mock('@/utils/session', () => ({ readUserInfo: vi.fn() }))

const tree = {
  list: [
    {
      name: 'TenantStaff',
      type: 2,
      children: [
        { name: 'TenantStaffDelete', type: 3 },
        { name: 'TenantStaffSendCode', type: 3 },
        { name: 'TenantStaffQuery', type: 3 },
        { name: 'edit', type: 3 },
      ],
    },
    { name: 'TenantStore', type: 1 },
  ],
}

beforeEach(() => {
  resetPermissions()
  vi.mocked(sendRequest).mockReset().mockResolvedValue(tree)
  vi.mocked(readUserInfo).mockReturnValue({ userType: 2 })
})

test.each([
  ['TenantStaff', 'delete', true],
  ['TenantStaff', 'sendcode', true],
  ['TenantStaff', 'edit', true],
  ['TenantStaff', 'query', false],
  ['TenantStaff', 'add', false],
  ['TenantStore', 'delete', false],
  // A menu that is not in the tree goes by what is granted anywhere.
  ['TenantWarehouse', 'delete', true],
  ['TenantWarehouse', 'add', false],
  ['TenantWarehouse', '', true],
])('%s may %s: %s', async (menu, action, expected) => {
  expect(await loadPerms()).toBe(true)
  expect(canDoAction(menu, action)).toBe(expected)
})

test('menus of the tree are seen, others not; before a load and after a failed one all are', async () => {
  expect(canSeeMenu('Anything')).toBe(true)
  await loadPerms()
  await loadPerms()
  expect(sendRequest).toHaveBeenCalledOnce()
  expect(['TenantStore', 'TenantDashboard', 'TenantWarehouse'].map(canSeeMenu)).toEqual([true, true, false])
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.mocked(sendRequest).mockRejectedValue(new Error('offline'))
  expect(await loadPerms(true)).toBe(false)
  expect(canSeeMenu('Anything')).toBe(true)
})

test('the main account may do everything and never asks', async () => {
  vi.mocked(readUserInfo).mockReturnValue({ userType: 1 })
  expect(await loadPerms(true)).toBe(true)
  expect(sendRequest).not.toHaveBeenCalled()
  expect(canDoAction('TenantStore', 'delete')).toBe(true)
})
