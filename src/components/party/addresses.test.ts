import { expect, test } from 'vitest'
import { mergeParty, newAddress } from './addresses'

/** "甲* 乙": two addresses, the first is the usual one. */
const book = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((name) => ({ ...newAddress(name.endsWith('*')), receiver: name.replace('*', '') }))

const party = (addresses: string, region = '浙江 杭州 西湖') => {
  const [province = '', city = '', district = ''] = region.split(' ')
  return { province, city, district, addressList: book(addresses) }
}

test.each([
  ['one added on each side', '甲*', '甲* 乙', '甲* 丙', '甲* 乙 丙'],
  ['the first on each side', '', '乙*', '丙*', '乙* 丙'],
  ['taken away there, while another became the usual one here', '甲* 乙', '甲 乙 丙*', '乙*', '乙 丙*'],
  ['corrected there, while another became the usual one here', '甲*', '甲 乙*', '甲2*', '乙* 甲2'],
  ['corrected here, while another became the usual one there', '甲* 乙', '甲2* 乙', '甲 乙*', '甲2 乙*'],
  ['another usual one on each side', '甲* 乙 丙', '甲 乙 丙*', '甲 乙* 丙', '甲 乙 丙*'],
  ['taken away on each side', '甲* 乙 丙', '乙* 丙', '甲* 丙', '丙*'],
])('addresses that two counters change: %s', (_, before, mine, theirs, merged) => {
  const { addressList } = mergeParty(party(before), party(mine), party(theirs))
  expect(addressList).toEqual(book(merged))
})

test('a region is that of one counter', () => {
  const [before, theirs] = [party(''), party('', '上海 上海市 黄浦')]
  expect(mergeParty(before, party('', '浙江 杭州 滨江'), theirs)).toMatchObject({ province: '浙江' })
  expect(mergeParty(before, before, theirs)).toEqual(theirs)
})
