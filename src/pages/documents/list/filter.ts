import type { DateFilter } from '@/components/filter-panel/quick-dates'
import type { PageRequest } from '@/components/paged-list/paged-list'
import { emptyParty, type PickedParty } from '@/store/picked-party'
import { dayStartSeconds, formatDay, monthBefore } from '@/utils/dates'

/** What a list of documents is narrowed by. An id of 0 and a state of −1 are all of them. */
export interface DocumentFilter extends DateFilter {
  party: Pick<PickedParty, 'kind' | 'id' | 'name'>
  salesmanId: number
  /** Some lists go by the name. */
  salesmanName: string
  creatorId: number
  storeId: number
  /** How far it is paid, or turned into an order: each kind has its own. */
  status: number
  invoiceStatus: number
  hideVoid: boolean
}

/** Who opens a list wants the latest: it begins a month ago. */
export const usualStart = (now = new Date()): string => formatDay(monthBefore(now))

export const newFilter = (): DocumentFilter => ({
  quickDate: '',
  startDate: usualStart(),
  endDate: '',
  party: emptyParty,
  salesmanId: 0,
  salesmanName: '',
  creatorId: 0,
  storeId: 0,
  status: -1,
  invoiceStatus: -1,
  hideVoid: true,
})

/** Whether it narrows more than it usually does. */
export const isFilterOn = (filter: DocumentFilter): boolean =>
  [filter.party.id, filter.salesmanId, filter.creatorId, filter.storeId].some((id) => id > 0) ||
  filter.status >= 0 ||
  filter.invoiceStatus >= 0 ||
  !filter.hideVoid ||
  (!!filter.startDate && filter.startDate !== usualStart()) ||
  !!filter.endDate

const ifSet = (id: number) => (id > 0 ? id : undefined)

/** What every list of documents can be asked for. What isn't narrowed stays away. */
export const toQuery = ({ page, pageSize, keyword }: PageRequest, filter: DocumentFilter) => ({
  page,
  pageSize,
  keyword,
  customerId: ifSet(filter.party.kind === 0 ? filter.party.id : 0),
  supplierId: ifSet(filter.party.kind === 1 ? filter.party.id : 0),
  creatorId: ifSet(filter.creatorId),
})

/** For documents of a moment: the first seconds of both days, the service takes the last one whole. */
export const toMoments = ({ startDate, endDate, hideVoid }: DocumentFilter) => ({
  hideVoid: hideVoid ? (1 as const) : undefined,
  startDate: ifSet(dayStartSeconds(startDate)),
  endDate: ifSet(dayStartSeconds(endDate)),
})

/** For preorders and quotes, which have a day. */
export const toDays = ({ startDate, endDate, salesmanId }: DocumentFilter) => ({
  salesmanId: ifSet(salesmanId),
  billDate: startDate || undefined,
  endDate: endDate || undefined,
})

export const ifChosen = (status: number) => (status >= 0 ? status : undefined)
export { ifSet }
