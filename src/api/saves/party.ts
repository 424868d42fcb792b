import type { SaveStep } from '@/utils/saves/saves'
import type { Extra } from '../call'
import type { CustomerBody, CustomerView, Named, PagedList, SupplierBody, SupplierView } from '../records'
import { recordStep } from './record-step'

const QUIET = { quiet: true }

interface PartyCalls {
  list(
    query: { page: number; pageSize: number; name: string },
    extra: Extra,
  ): Promise<PagedList<Named> | null>
  view(id: number, extra: Extra): Promise<CustomerView | SupplierView | null>
}

type Party = Partial<CustomerView & SupplierBody>

/** What the form says: debts move with every sale, names and figures come from elsewhere. */
function factsOf(party: Party) {
  // A new one is sent with its opening debt alone.
  const { id, debtAmount, initialDebt = id ? undefined : debtAmount, ...rest } = party
  const { advanceAmount: _advance, trade: _trade, source: _source, ...facts } = rest
  return {
    ...facts,
    initialDebt,
    categoryName: undefined,
    priceLevelName: undefined,
    salesmanNames: undefined,
  }
}

/** A party's form: adds one, or replaces the one with that id. */
export const partyStep = <Body extends CustomerBody | SupplierBody>(
  name: 'customer' | 'supplier',
  path: string,
  { list, view }: PartyCalls,
): SaveStep<Body> =>
  recordStep<Body, Body>(name, path, (body) => body, {
    view: (id) => view(id, QUIET),
    factsOf,
    async findRows({ name: called }) {
      const rows = (await list({ page: 1, pageSize: 100, name: called }, QUIET))?.list ?? []
      return rows.filter((row) => row.name === called)
    },
  })
