import type { Route } from '@/routes'
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { get, type Extra } from '../call'
import { fetchAssembleView, fetchDisassembleView } from '../inventory'
import type {
  AssemblyBody,
  AssemblyOrder,
  AssemblyRow,
  DisassemblyBody,
  PagedList,
  StockDocQuery,
} from '../records'
import { fetchOwnOfDay } from './recognise'

interface AssemblyCalls {
  name: 'assembly' | 'disassembly'
  noun: string
  path: string
  view(id: number, extra: Extra): Promise<Pick<AssemblyOrder, 'status'> | null>
}

const QUIET = { quiet: true }
const VOID = 2
const pageOf = ({ name }: AssemblyCalls, id = 0) => {
  const route: Route = `pages/inventory/${name}-detail`
  return pageUrl(route, { id })
}

/** Adds one, or replaces the one with that id. Its `bizDate` comes from `stampSecond`. */
const saveOf = <Body extends AssemblyBody | DisassemblyBody>(calls: AssemblyCalls): SaveKind<Body> => ({
  name: calls.name,
  noun: calls.noun,
  steps: [
    {
      name: 'document',
      path: ({ id }) => `${calls.path}/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id = 0 }) => id > 0,
      async find({ id, bizDate, qty }, isKnown) {
        if (id) return null
        const rows = await fetchOwnOfDay(
          (query: StockDocQuery) =>
            get<PagedList<Pick<AssemblyRow, 'id' | 'bizDate' | 'qty'>> | null>(
              `${calls.path}/list`,
              query,
              QUIET,
            ),
          bizDate,
        )
        return rows.find((row) => !isKnown(row.id) && row.bizDate === bizDate && row.qty === qty)?.id ?? null
      },
    },
  ],
  pageOf: ({ document }) => pageOf(calls, document),
})

const voidOf = (calls: AssemblyCalls): SaveKind<{ id: number }> => ({
  name: `${calls.name}-void`,
  noun: calls.noun,
  verb: () => '作废',
  steps: [
    {
      name: 'void',
      path: () => `${calls.path}/void`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await calls.view(id, QUIET))?.status === VOID ? id : null),
    },
  ],
  pageOf: (booked) => pageOf(calls, booked.void),
})

const assembly: AssemblyCalls = {
  name: 'assembly',
  noun: '组装单',
  path: '/tenant/inventory/stock/assemble',
  view: fetchAssembleView,
}
const disassembly: AssemblyCalls = {
  name: 'disassembly',
  noun: '拆分单',
  path: '/tenant/inventory/stock/disassemble',
  view: fetchDisassembleView,
}

export const assemblySave = saveOf<AssemblyBody>(assembly)
export const assemblyVoid = voidOf(assembly)
export const disassemblySave = saveOf<DisassemblyBody>(disassembly)
export const disassemblyVoid = voidOf(disassembly)
