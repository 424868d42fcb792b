/*
 * Checks the plain functions behind customer and supplier forms, address lists, the party picker
 * and the detail pages. Most cases follow a record from what was loaded, through the form, to the
 * body that is saved or the text that is shown. Nothing is mocked and no state is shared, so the
 * tests can run in any order.
 */
import { expect, test } from 'vitest'
import { chooseDefaultPriceLevel } from '@/api/price-levels'
import type { PriceLevel } from '@/api/records'
import { buildPartyRows, isLastPickerPage, toPickRow } from '@/pages/common/party-rows'
import { buildSupplierBody, newSupplierForm, readSupplier } from '@/pages/supplier/form'
import {
  buildCustomerBody,
  flattenCustomerCategories,
  mergeAccounts,
  newCustomerForm,
  readCustomer,
  withLinkedAccounts,
} from './form'
import {
  findAddressProblem,
  formatAddressSummary,
  newAddress,
  removeAddressEntry,
  saveAddressEntry,
  setDefaultAddress,
} from '@/components/party/addresses'
import { formatDetailDate, formatPlace } from '@/components/party/detail'

const address = (receiver: string, isDefault = 0) => ({ ...newAddress(false), receiver, isDefault })
/**
 * Joins the flags into one string, so "001" means that the third of three addresses is the
 * default.
 */
const defaults = (list: Array<{ isDefault: number }>) => list.map(({ isDefault }) => isDefault).join('')

test('a list of addresses always has one default, the last one marked as such', () => {
  // Index -1 appends. The first address becomes the default although it was saved with 0, and its
  // receiver is trimmed.
  const list = saveAddressEntry([], -1, address(' 甲 '))
  expect(list).toEqual([address('甲', 1)])
  const three = saveAddressEntry(saveAddressEntry(list, -1, address('乙')), -1, address('丙', 1))
  expect(defaults(three)).toBe('001')
  expect(defaults(saveAddressEntry(three, 0, address('甲', 1)))).toBe('100')
  expect(defaults(setDefaultAddress(three, 1))).toBe('010')
  // The default in the middle is removed, so the first of the two that remain takes over.
  expect(defaults(removeAddressEntry(setDefaultAddress(three, 1), 1))).toBe('10')
  expect(saveAddressEntry(three, 1, address('丁'))[1]?.receiver).toBe('丁')
})

test('an address needs a receiver, and tells what it has', () => {
  // With nothing filled in the message asks for the whole address; once a city is there, it asks
  // for the receiver alone.
  expect(findAddressProblem(address(' '))).toBe('请填写收货信息')
  expect(findAddressProblem({ ...address(''), city: '杭州市' })).toBe('请输入收货人')
  expect(findAddressProblem(address('甲'))).toBe('')
  expect(formatAddressSummary(address('甲'))).toBe('未填写详细信息')
  const full = { ...address('甲'), receiverPhone: '138', city: '杭州市', detailAddress: '文三路1号' }
  expect(formatAddressSummary(full)).toBe('138 杭州市 文三路1号')
})

// A discount outside 0 to 100, or 0 itself, becomes 100, while 95.5 keeps its fraction. Points of
// a new customer are cut to whole numbers and never go below 0: 12.7 gives 12 and -3 gives 0.
test.each([
  [null, null, 100, 0],
  [0, -3, 100, 0],
  [120, 12.7, 100, 12],
  [95.5, 5, 95.5, 5],
])('a discount of %s and %s points are saved as %s and %s', (discount, initialPoints, rate, points) => {
  const form = { ...newCustomerForm(), name: ' 甲 ', discount, initialPoints }
  expect(buildCustomerBody(form, 0)).toMatchObject({
    id: 0,
    name: '甲',
    discount: rate,
    initialPoints: points,
  })
})

test('what an edit does not show goes back as it came', () => {
  const loaded = {
    name: '甲',
    initialPoints: -2,
    debtAmount: -50.5,
    salesmanIds: [9],
    priceLevelId: 3,
    discount: 90,
  }
  const list = [{ id: 7, receiver: '乙', isDefault: 1 } as never]
  // Id 5 marks an edit, so the -2 points escape the limit that a new customer's points get.
  const body = buildCustomerBody(readCustomer({ ...loaded, addressList: list }), 5)
  expect(body).toMatchObject({ id: 5, ...loaded, addressList: [address('乙', 1)] })
  // `toMatchObject` lets extra fields pass, so the number of keys is checked separately.
  expect(Object.keys(body.addressList[0]!)).toHaveLength(8)

  // The supplier's opening debt is read from `debtAmount`: -50 leaves it null, and 300 wins over
  // the stored 100.
  const supplier = readSupplier({ name: '丙', debtAmount: -50, initialDebt: 0 })
  expect(supplier.initialDebt).toBeNull()
  expect(readSupplier({ debtAmount: 300, initialDebt: 100 }).initialDebt).toBe(300)
  expect(buildSupplierBody(supplier, 5)).not.toHaveProperty('debtAmount')
  expect(buildSupplierBody(newSupplierForm(), 0)).toMatchObject({ debtAmount: 0, status: 1 })
})

const level = (id: number, name: string, source: number, sort: number): PriceLevel => ({
  id,
  name,
  source,
  sort,
  status: 1,
})

// Levels with source 1 go before the others, and among them 零售价 gives way to another name. With
// only source 0 the first in the list wins, whatever its sort; an empty list gives 0.
test.each([
  [[level(1, '零售价', 1, 1), level(2, '批发价', 1, 2)], 2],
  [[level(3, '批发甲', 0, 0), level(1, '零售价', 1, 2), level(2, '会员价', 1, 1)], 2],
  [[level(3, '甲', 0, 5), level(4, '乙', 0, 1)], 3],
  [[], 0],
])('the level of a new customer', (levels, id) => expect(chooseDefaultPriceLevel(levels)).toBe(id))

test('categories are shown by their place in the tree', () => {
  const tree = [{ id: 1, name: 'A', children: [{ id: 2, name: 'B', children: [{ id: 3, name: 'C' }] }] }]
  expect(flattenCustomerCategories(tree).map(({ label }) => label)).toEqual([
    'A',
    '\u3000└ B',
    '\u3000\u3000└ C',
  ])
})

test('linked accounts keep those that no list holds', () => {
  // An empty `realName` is not null, so `??` stops there and person 2 is left out for want of a
  // name; person 3 has none at all and falls through to the nickname.
  const people = [
    { id: 1, realName: '陈', type: 1 },
    { id: 2, realName: '' },
    { id: 3, nickname: '小李' },
  ]
  const found = mergeAccounts([], people, ({ type }) => (type === 1 ? '主账号' : '员工'))
  expect(found.map(({ name, kindText }) => name + kindText)).toEqual(['陈主账号', '小李员工'])
  expect(withLinkedAccounts(found, [3, 8]).at(-1)).toEqual({ id: 8, name: '账号#8', kindText: '已关联' })
})

test('the picker puts the walk-in party first and the other kind last', () => {
  const row = (id: number, name: string, source = 0) =>
    toPickRow('customer', { id, name, source, debtAmount: -0.5 })
  // 零散客户 comes first, then the other row with source 1, then the rest in the order given.
  const own = [row(1, '甲'), row(2, '系统', 1), row(3, '零散客户', 1), row(4, '乙')]
  const rows = buildPartyRows('customer', own, [toPickRow('supplier', { id: 9, name: '丙', discount: 80 })])
  expect(rows.map(({ code }) => code)).toEqual(['c3', 'c2', 'c1', 'c4', 's9'])
  expect(rows.at(-1)).toMatchObject({ kind: 1, discount: 0, debtLabel: '应付欠款' })
  expect(rows[0]?.debtText).toBe('-0.50')
  expect(isLastPickerPage({ rows: 8, count: 8, total: 8 })).toBe(true)
  // A total of 0 beside eight rows must not end the list.
  expect(isLastPickerPage({ rows: 8, count: 8, total: 0 })).toBe(false)
})

test('details show a dash for what is missing', () => {
  expect(['2024-05-01 10:20:30', '2024', undefined].map(formatDetailDate)).toEqual(['2024.05.01', '—', '—'])
  expect(formatPlace({ city: '杭州市' })).toBe('杭州市')
  expect(formatPlace({}, '  ')).toBe('—')
})
