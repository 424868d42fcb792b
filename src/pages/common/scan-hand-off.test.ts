/*
 * Checks how scanned goods pass between screens through device storage. Each test writes keys as
 * one screen would, then takes them as the next, where taking also clears them. All share one
 * store, so a leftover key would reach the following test.
 */
import { expect, test, vi } from 'vitest'
import type { UserInfo } from '@/api/records/account'
import { writeUserInfo } from '@/utils/session'
import { readStorage, writeStorage } from '@/utils/storage'
import {
  newCartLine,
  parseScanCart,
  SCAN_KEYS,
  storeScanCart,
  takeReturnEdit,
  takeScanCart,
  takeSimplePick,
} from './scan-hand-off'

test('a cart goes to the editor that waits for it, once; a sale order takes any', () => {
  const line = newCartLine({ skuId: 7, unitId: 2, qty: 3 })
  storeScanCart([line])
  writeStorage(SCAN_KEYS.waitingEditor, 'purchase')
  // The wrong editor is turned away before anything is removed, so the purchase call below still
  // finds the cart.
  expect(takeScanCart('quote')).toBeNull()
  expect(takeScanCart('purchase')).toEqual([line])
  expect(takeScanCart('purchase')).toBeNull()
  expect(readStorage(SCAN_KEYS.waitingEditor)).toBe('')

  storeScanCart([])
  writeStorage(SCAN_KEYS.editMode, 'return')
  expect([takeReturnEdit(), takeReturnEdit()]).toEqual([true, false])
  // An emptied cart is stored as "[]", which is text, so the editor gets an empty list and not
  // null.
  expect(takeScanCart('sale')).toEqual([])
})

test('a cart that somebody else left behind is dropped', () => {
  writeUserInfo({ tenantId: 1, userId: 2 } as UserInfo)
  storeScanCart([newCartLine({ skuId: 7 })])
  // The cart was stamped "1:2" and the reader is now "3:2"; it is removed before the owner is
  // compared, so even a refused cart is gone.
  writeUserInfo({ tenantId: 3, userId: 2 } as UserInfo)
  expect(takeScanCart('sale')).toBeNull()
  expect(readStorage(SCAN_KEYS.cart)).toBe('')
  writeUserInfo(null)
})

test('a stored line gets what it lacks, its key the document it belongs to', () => {
  const [goods, pack] = parseScanCart('[{"key":"sku_7_2","docType":"return"},{"key":"sale_pkg_3"}]', 'test')!
  expect(goods).toMatchObject({ key: 'return_sku_7_2', rate: 1, amountText: '0.00', snList: [] })
  expect(pack).toMatchObject({ key: 'sale_pkg_3', docType: 'sale' })
  expect(newCartLine({ docType: 'return', isPackage: 1, packageId: 3 }).key).toBe('return_pkg_3')
  expect(parseScanCart('null', 'test')).toEqual([])
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(parseScanCart('[{', 'test')).toBeNull()
  expect(warn).toHaveBeenCalledOnce()
})

test('a simple pick without goods is refused', () => {
  // The text is removed before it is parsed, so a bad pick can't come up again.
  writeStorage(SCAN_KEYS.simplePick, '{"name":"?"}')
  expect(takeSimplePick()).toBeNull()
  writeStorage(SCAN_KEYS.simplePick, '{"skuId":7}')
  expect(takeSimplePick()).toEqual({ skuId: 7 })
  expect(takeSimplePick()).toBeNull()
})
