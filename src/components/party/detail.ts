import type { Party, PartyAddress } from '@/api/records'
import { blankToDash, type Facts } from '@/components/fact-list/facts'

/** The day of a date or time text, with points: 2024.05.01. */
export const formatDetailDate = (text: string | null | undefined): string =>
  text && text.length >= 10 ? text.slice(0, 10).replaceAll('-', '.') : '—'

type Place = Partial<Pick<PartyAddress, 'province' | 'city' | 'district'>>

export const formatPlace = ({ province = '', city = '', district = '' }: Place, street = ''): string =>
  blankToDash(province + city + district + street)

/** Both kinds of party begin and end with the same facts. */
export const contactFacts = (party: Partial<Party>): Facts => [
  ['联系人', party.contact],
  ['手机号', party.mobile],
  ['邮箱', party.email],
  ['地址', formatPlace(party, party.address)],
]

export const bankFacts = (party: Partial<Party>): Facts => [
  ['开户银行', party.bankName],
  ['银行账号', party.bankAccount],
  ['生日', party.birthday],
  ['微信', party.wechat],
  ['QQ', party.qq],
]
