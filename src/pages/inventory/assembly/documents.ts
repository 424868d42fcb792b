/*
 * Reads saved assemblies and disassemblies and brings both to one shape for lists. A kind's name
 * picks the calls, and a row then goes through toRow, which takes the number from whichever field
 * is there and the state from the status. The other way round, a filter begins as newFilter and
 * toQuery turns it into what the list calls take.
 */
import type { Extra } from '@/api/call'
import {
  fetchAssembleList,
  fetchAssembleView,
  fetchDisassembleList,
  fetchDisassembleView,
} from '@/api/inventory'
import type { AssemblyRow, DisassemblyRow, PagedList, StockDocQuery } from '@/api/records'
import type { DateFilter } from '@/components/filter-panel/quick-dates'
import type { PageRequest } from '@/components/paged-list/paged-list'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import type { OrderKind } from './kinds'
import type { SavedOrder } from './order'

/** Where saved orders are read. */
export const readers: Record<
  OrderKind['name'],
  {
    list(query: StockDocQuery): Promise<PagedList<AssemblyRow | DisassemblyRow> | null>
    view(id: number, extra?: Extra): Promise<SavedOrder | null>
  }
> = {
  assembly: { list: fetchAssembleList, view: fetchAssembleView },
  disassembly: { list: fetchDisassembleList, view: fetchDisassembleView },
}

const states = {
  wait: { state: 'wait', text: '待确认' },
  done: { state: 'done', text: '已完成' },
  off: { state: 'off', text: '已作废' },
} as const

/**
 * 1 is done and 2 is void; anything else, a missing status included, counts as waiting.
 */
export const stateOf = (status = 0) => (status === 1 ? states.done : status === 2 ? states.off : states.wait)

export const numberOf = (order: Partial<AssemblyRow & DisassemblyRow>): string =>
  order.assemblyNo ?? order.disassemblyNo ?? ''

export function toRow(order: Partial<AssemblyRow & DisassemblyRow>) {
  // An empty warehouse or operator drops out of the place, but a missing store leaves "--": with
  // warehouse "A" alone it reads "-- · A".
  const { id = 0, goodsName = '', qty = 0, warehouseName = '', operatorName = '' } = order
  return {
    id,
    no: numberOf(order),
    goodsName,
    qty,
    place: [order.storeName || '--', warehouseName, operatorName].filter(Boolean).join(' · '),
    costText: formatMoneyText(order.totalCost ?? 0),
    dateText: formatDateFromSeconds(order.bizDate),
    ...stateOf(order.status),
  }
}

export interface OrderFilter extends DateFilter {
  storeId: number
  operatorId: number
  creatorId: number
  hideVoid: boolean
}

export const newFilter = (): OrderFilter => ({
  quickDate: '',
  startDate: '',
  endDate: '',
  storeId: 0,
  operatorId: 0,
  creatorId: 0,
  hideVoid: true,
})

/**
 * Hiding voided orders is the default, so showing them is what counts as a filter. The quick date
 * is left out here, as it is in toQuery.
 */
export const isFilterOn = ({ hideVoid, quickDate: _, ...choices }: OrderFilter): boolean =>
  !hideVoid || Object.values(choices).some(Boolean)

/** Both days are named by their first second. What isn't chosen isn't sent. */
export function toQuery(filter: OrderFilter, request: PageRequest): StockDocQuery {
  const { startDate, endDate, storeId, operatorId, creatorId, hideVoid } = filter
  const choices = {
    startDate: dayStartSeconds(startDate),
    endDate: dayStartSeconds(endDate),
    ...{ storeId, operatorId, creatorId },
  }
  // hideVoid stays outside the choices, because its 0 has a meaning and the test for values above
  // 0 would drop it.
  return {
    ...request,
    hideVoid: hideVoid ? 1 : 0,
    ...Object.fromEntries(Object.entries(choices).filter(([, value]) => value > 0)),
  }
}
