/*
 * Finds the customer whose price level applies before anybody is chosen. It searches the first
 * page, then the last one if need be, and settles for the first row. Null comes back when there is
 * no customer or the first request fails.
 */
import { fetchCustomerList } from '@/api/customers'
import type { Customer } from '@/api/records'

export interface PricedCustomer {
  id: number
  name: string
  levelId: number
  levelName: string
}

export const noCustomer = (): PricedCustomer => ({ id: 0, name: '请选择', levelId: 0, levelName: '' })

const PAGE = 100
/**
 * In order of preference; the empty text is part of every name and so catches the remaining system
 * customers.
 */
const ranks = ['零散', '零售', '']

/** Among the system's own customers the walk-in one goes first. */
function rankDefaultCustomer({ source, name = '' }: Partial<Customer>): number {
  return source === 1 ? ranks.findIndex((part) => name.includes(part)) : ranks.length
}

function findBest(rows: Customer[]): Customer | undefined {
  // `ranks.length` means "not a system customer", and is also the result for an empty page.
  const best = Math.min(ranks.length, ...rows.map(rankDefaultCustomer))
  return best < ranks.length ? rows.find((row) => rankDefaultCustomer(row) === best) : undefined
}

/** Who is priced until somebody is chosen. The system's own customers may stand at the end of a long list. */
export async function chooseDefaultCustomer(): Promise<PricedCustomer | null> {
  const ask = (page: number) => fetchCustomerList({ status: 1, includeSystem: 1, page, pageSize: PAGE })
  try {
    const reply = await ask(1)
    const rows = reply?.list ?? []
    let chosen = findBest(rows)
    const total = reply?.total ?? 0
    // Pages in between are not searched: with a total of 250, page 3 follows page 1.
    if (!chosen && total > PAGE) {
      // A failure here is caught separately, so the first page can still supply a customer.
      const last = await ask(Math.ceil(total / PAGE)).catch((error: unknown) => {
        console.warn('[price-query customer lastpage]', error)
        return null
      })
      chosen = findBest(last?.list ?? [])
    }
    chosen ??= rows[0]
    return (
      (chosen && {
        id: chosen.id,
        name: chosen.name ?? '',
        levelId: chosen.priceLevelId ?? 0,
        levelName: chosen.priceLevelName ?? '',
      }) ??
      null
    )
  } catch (error) {
    console.warn('[price-query customer]', error)
    return null
  }
}
