/*
 * Pins how staff and salesmen merge into one list, and which account is preset or added when the
 * wanted one is missing.
 */
import { expect, test } from 'vitest'
import { presetAccount, withAccount } from './accounts'
import { joinPeople } from './people'

test('who is staff and salesman is listed once, in the first place, by the name that is asked for', () => {
  const staff = [
    { id: 1, name: '陈静' },
    { id: 2, name: '王磊' },
  ]
  const salesmen = [
    { id: 7, name: '老何' },
    { id: 1, name: '静姐' },
  ]
  const others = [
    { id: 2, name: '王磊' },
    { id: 7, name: '老何' },
  ]
  // The third argument is the list whose name wins: 1 is 静姐 among the salesmen and 陈静 among the
  // staff.
  expect(joinPeople(staff, salesmen, salesmen)).toEqual([{ id: 1, name: '静姐' }, ...others])
  expect(joinPeople(staff, salesmen, staff)).toEqual([{ id: 1, name: '陈静' }, ...others])
})

test('the account that is chosen at first, and one that left the list', () => {
  const account = (id: number, name: string) => ({ id, name, storeText: '', balance: 0 })
  const accounts = [account(1, '微信'), account(2, '总店现金'), account(3, '支付宝')]
  // 9 isn't listed and 0 chooses none, so both fall to 2, which isn't the first.
  expect([3, 9, 0].map((preferred) => presetAccount(accounts, preferred)?.id)).toEqual([3, 2, 2])
  expect(presetAccount([account(1, '微信')])?.id).toBe(1)
  expect(presetAccount([])).toBeUndefined()
  // A listed id gives back the same array, not a copy; 8 is appended under a name made from its
  // id.
  expect(withAccount(accounts, 2)).toBe(accounts)
  expect(withAccount(accounts, 8).at(-1)?.name).toBe('账户#8')
})
