import type { PartyAddress } from '@/api/records'
import { formatRegion } from '@/components/region-field/regions'

export const newAddress = (isFirst: boolean): PartyAddress => ({
  receiver: '',
  receiverPhone: '',
  province: '',
  city: '',
  district: '',
  detailAddress: '',
  isDefault: isFirst ? 1 : 0,
  sort: 0,
})

/** The eight fields that travel, whatever else a reply holds or lacks. */
export const readAddresses = (list: Array<Partial<PartyAddress>> | null | undefined): PartyAddress[] =>
  (list ?? []).map((entry) => {
    const address = newAddress(false)
    for (const key of Object.keys(address) as Array<keyof PartyAddress>) {
      Object.assign(address, { [key]: entry[key] ?? address[key] })
    }
    return address
  })

/** A list that has entries has a default one. */
export const ensureDefaultAddress = (list: PartyAddress[]): PartyAddress[] =>
  list.some(({ isDefault }) => isDefault === 1)
    ? list
    : list.map((entry, index) => (index === 0 ? { ...entry, isDefault: 1 } : entry))

export const setDefaultAddress = (list: PartyAddress[], chosen: number): PartyAddress[] =>
  list.map((entry, index) => ({ ...entry, isDefault: index === chosen ? 1 : 0 }))

/** Tells addresses apart. Which is the usual one changes with the others. */
const keyOf = ({ isDefault: _, sort: __, ...address }: PartyAddress) => JSON.stringify(address)
const has = (list: PartyAddress[], key: string) => list.some((entry) => keyOf(entry) === key)
const usualOf = (list: PartyAddress[]) =>
  list
    .filter(({ isDefault }) => isDefault === 1)
    .map(keyOf)
    .at(0) ?? ''

/** What two counters have made of a list since `before`: what either added, and nothing that either took away. */
function mergeAddresses(before: PartyAddress[], mine: PartyAddress[], theirs: PartyAddress[]) {
  const isNew = (entry: PartyAddress) => !has(before, keyOf(entry))
  const merged = [
    ...mine.filter((entry) => isNew(entry) || has(theirs, keyOf(entry))),
    ...theirs.filter((entry) => isNew(entry) && !has(mine, keyOf(entry))),
  ]
  const [usual, chosen, elsewhere] = [usualOf(before), usualOf(mine), usualOf(theirs)]
  // One that was corrected or taken away gave way by itself.
  const isChosen = chosen !== usual && (!usual || has(mine, usual))
  const wanted = (isChosen ? [chosen, elsewhere] : [elsewhere, chosen]).find((key) => has(merged, key))
  const place = merged.findIndex((entry) => keyOf(entry) === wanted)
  return ensureDefaultAddress(setDefaultAddress(merged, place))
}

type Party = Pick<PartyAddress, 'province' | 'city' | 'district'> & { addressList: PartyAddress[] }

/** For an edit. A region is chosen at once: half of each of two would be a place that doesn't exist. */
export function mergeParty(before: Party, mine: Party, theirs: Party): Party {
  const { province, city, district } = formatRegion(mine) === formatRegion(before) ? theirs : mine
  const addressList = mergeAddresses(before.addressList, mine.addressList, theirs.addressList)
  return { province, city, district, addressList }
}

export const removeAddressEntry = (list: PartyAddress[], index: number): PartyAddress[] =>
  ensureDefaultAddress(list.toSpliced(index, 1))

export const formatAddressSummary = (entry: PartyAddress): string =>
  [entry.receiverPhone, formatRegion(entry), entry.detailAddress].filter(Boolean).join(' ') ||
  '未填写详细信息'

/** What keeps an entry from being kept; empty when nothing does. */
export function findAddressProblem(entry: PartyAddress): string {
  const { receiver, receiverPhone, detailAddress } = entry
  if (!(receiver + receiverPhone + detailAddress).trim() && !formatRegion(entry)) return '请填写收货信息'
  return receiver.trim() ? '' : '请输入收货人'
}

/** Puts the entry in the place of the edited one, or at the end for an index of -1. A new default one replaces the old. */
export function saveAddressEntry(list: PartyAddress[], index: number, entry: PartyAddress): PartyAddress[] {
  const trimmed = {
    ...entry,
    receiver: entry.receiver.trim(),
    receiverPhone: entry.receiverPhone.trim(),
    detailAddress: entry.detailAddress.trim(),
  }
  const place = index < 0 ? list.length : index
  const saved = list.toSpliced(place, 1, trimmed)
  return trimmed.isDefault === 1 ? setDefaultAddress(saved, place) : ensureDefaultAddress(saved)
}
