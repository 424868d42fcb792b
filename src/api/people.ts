import { fetchAllPages } from './lists'
import type { Paging, Person, Salesman, Staff } from './records'
import { fetchSalesmanList, fetchStaffList } from './shop'

export interface PersonChoice {
  id: number
  name: string
}

export interface People {
  /** Who has an account: makes documents. */
  staff: PersonChoice[]
  /** Who can sell: the staff, then the salesmen without an account. */
  sellers: PersonChoice[]
}

const toChoices = (people: Person[], noun: string): PersonChoice[] =>
  people
    .filter(({ id }) => id > 0)
    .map(({ id, realName, nickname, username, mobile }) => ({
      id,
      name: realName || nickname || username || mobile || `${noun}${id}`,
    }))

/** Nobody is listed twice; who is in both lists keeps the first place and goes by the name that he has in `named`. */
export function joinPeople(
  staff: PersonChoice[],
  salesmen: PersonChoice[],
  named: PersonChoice[],
): PersonChoice[] {
  const names = new Map([...staff, ...salesmen, ...named].map(({ id, name }) => [id, name]))
  return [...names].map(([id, name]) => ({ id, name }))
}

/**
 * The people of the shop, for filters (all of them, or the `enabledStaff` alone; by the salesman's name) and for
 * documents (`enabled` ones; salesmen where the shop links them to customers; by the name of the staff). Without the
 * salesmen the staff alone is offered; without the staff the call fails.
 */
export async function fetchPeople({
  enabled = false,
  enabledStaff = enabled,
  withSalesmen = true,
}: { enabled?: boolean; enabledStaff?: boolean; withSalesmen?: boolean } = {}): Promise<People> {
  const staff = toChoices(
    await fetchAllPages<Staff, Paging>(
      ({ page = 1, pageSize = 100 }) => fetchStaffList(page, pageSize, '', enabledStaff ? 1 : 0),
      {},
    ),
    '用户',
  )
  if (!withSalesmen) return { staff, sellers: staff }
  try {
    const rows = await fetchAllPages<Salesman, Paging>(
      ({ page = 1, pageSize = 100 }) => fetchSalesmanList(page, pageSize, enabled ? 1 : 0),
      {},
    )
    const salesmen = toChoices(rows, '业务员')
    return { staff, sellers: joinPeople(staff, salesmen, enabled ? staff : salesmen) }
  } catch (error) {
    console.warn('[salesmen]', error)
    return { staff, sellers: staff }
  }
}
