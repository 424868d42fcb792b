import type { Party, PartyAddress } from '@/api/records'

/** What is not there is shown as a dash; what is there unchanged. */
export const blankToDash = (text: string | null | undefined): string => (text?.trim() ? text : '—')

/** The day of a date or time text, with points: 2024.05.01. */
export const formatDetailDate = (text: string | null | undefined): string =>
  text && text.length >= 10 ? text.slice(0, 10).replaceAll('-', '.') : '—'

type Place = Partial<Pick<PartyAddress, 'province' | 'city' | 'district'>>

export const formatPlace = ({ province = '', city = '', district = '' }: Place, street = ''): string =>
  blankToDash(province + city + district + street)

export type Facts = Array<[label: string, value: string, kind?: 'phone']>

/** Both kinds of party begin and end with the same facts. */
export const contactFacts = (party: Partial<Party>): Facts => [
  ['联系人', blankToDash(party.contact)],
  ['手机号', party.mobile ?? '', 'phone'],
  ['邮箱', blankToDash(party.email)],
  ['地址', formatPlace(party, party.address)],
]

export const bankFacts = (party: Partial<Party>): Facts => [
  ['开户银行', blankToDash(party.bankName)],
  ['银行账号', blankToDash(party.bankAccount)],
  ['生日', blankToDash(party.birthday)],
  ['微信', blankToDash(party.wechat)],
  ['QQ', blankToDash(party.qq)],
]
