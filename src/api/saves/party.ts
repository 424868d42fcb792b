import type { SaveStep } from '@/utils/saves/saves'
import type { Extra } from '../call'
import type { CustomerBody, CustomerView, Named, PagedList, SupplierBody, SupplierView } from '../records'
import { findEqual, holdsAll } from './recognise'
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

/** What an edit replaces: debts move with every sale, names and figures come from elsewhere. */
function factsOf(party: Party) {
  const { id: _, debtAmount: _debt, initialDebt: _opening, initialPoints: _points, ...rest } = party
  const { advanceAmount: _advance, trade: _trade, source: _source, ...facts } = rest
  return { ...facts, categoryName: undefined, priceLevelName: undefined, salesmanNames: undefined }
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
    async findNew({ id: _, debtAmount: initialDebt, ...sent }, isKnown) {
      const rows = (await list({ page: 1, pageSize: 100, name: sent.name }, QUIET))?.list ?? []
      return findEqual(
        rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
        async (found) => holdsAll(await view(found, QUIET), { ...sent, initialDebt }),
      )
    },
  })
