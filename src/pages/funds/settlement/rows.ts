/*
 * Feeds the paged lists of receipts and payments. The filter and the page request become a query,
 * the kind's fetcher answers it, and each document is turned into a row of ready-made texts. Kind
 * and filter are read through a callback at each load, so a change of either counts from the next
 * request on.
 */
import type { MoneyDocQuery, Payment, Receipt } from '@/api/records'
import type { FilterPanelValue } from '@/components/filter-panel/filter-panel.vue'
import { renewQuickDate } from '@/components/filter-panel/quick-dates'
import { usePagedList, type PageRequest } from '@/components/paged-list/paged-list'
import { dayEndSeconds, dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import { typeText, type SettlementKind } from './kinds'

/** A receipt or payment as every list shows it. */
export interface SettlementRow {
  id: number
  billNo: string
  partyName: string
  dateText: string
  amountText: string
  typeText: string
  isAdvance: boolean
  isVoid: boolean
}

export function toRow(kind: SettlementKind, document: Partial<Receipt & Payment>): SettlementRow {
  const { id = 0, billNo = '', bizDate, amount = 0, type = 1, isVoid } = document
  return {
    id,
    billNo,
    partyName: document[`${kind.partyKind}Name`] || kind.noParty,
    dateText: formatDateFromSeconds(bizDate),
    amountText: formatMoneyText(amount),
    typeText: typeText(kind, type),
    isAdvance: type === 2,
    isVoid: isVoid === 1,
  }
}

export const newFilter = (): FilterPanelValue => ({
  quickDate: '',
  startDate: '',
  endDate: '',
  partyId: 0,
  partyName: '',
  salesmanId: 0,
  creatorId: 0,
  typeValue: 0,
  hideVoid: true,
})

/**
 * Hiding void documents is the default, so showing them counts as a filter. The party's name is
 * left out, as partyId already tells.
 */
export const isFilterOn = ({ hideVoid, partyName: _, ...choices }: FilterPanelValue): boolean =>
  !hideVoid || Object.values(choices).some(Boolean)

/** What is asked for: days, people and types only where they narrow the list. */
export function toQuery(kind: SettlementKind, filter: FilterPanelValue, request: PageRequest): MoneyDocQuery {
  const { startDate, endDate, partyId, salesmanId, creatorId, typeValue } = filter
  const choices = {
    startDate: dayStartSeconds(startDate),
    endDate: dayEndSeconds(endDate),
    [`${kind.partyKind}Id`]: partyId,
    salesmanId,
    creatorId,
    type: typeValue,
  }
  // Zero means not chosen and is dropped. hideVoid stands outside that filtering because its 0 has
  // to be sent.
  return {
    ...request,
    hideVoid: filter.hideVoid ? 1 : 0,
    ...Object.fromEntries(Object.entries(choices).filter(([, value]) => value > 0)),
  }
}

/** `now` tells what is listed when a page is asked for. */
export const useSettlementList = (now: () => { kind: SettlementKind; filter: FilterPanelValue }) =>
  usePagedList<Receipt | Payment, SettlementRow>({
    // A getter, so that the tag follows the kind that is current when it is read.
    get tag() {
      return `${now().kind.name} list`
    },
    load(request) {
      const { kind, filter } = now()
      // Renewed with the first page alone, so that later pages ask for the same days.
      if (request.page === 1) renewQuickDate(filter)
      return kind.fetchList(toQuery(kind, filter, request))
    },
    toRow: (document) => toRow(now().kind, document),
    key: ({ id }) => id,
    domains: ['funds'],
  })
