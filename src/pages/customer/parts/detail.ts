import type { PartyAddress } from '@/api/records'

/** What is not there is shown as a dash; what is there unchanged. */
export const blankToDash = (text: string | null | undefined): string => (text?.trim() ? text : '—')

/** The day of a date or time text, with points: 2024.05.01. */
export const formatDetailDate = (text: string | null | undefined): string =>
  text && text.length >= 10 ? text.slice(0, 10).replaceAll('-', '.') : '—'

type Place = Partial<Pick<PartyAddress, 'province' | 'city' | 'district'>>

export const formatPlace = ({ province = '', city = '', district = '' }: Place, street = ''): string =>
  blankToDash(province + city + district + street)

export type Facts = Array<[label: string, value: string]>
