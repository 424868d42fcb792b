import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { get, type Extra } from '../call'
import { fetchAssembleList, fetchDisassembleList } from '../inventory'
import type {
  AssemblyBody,
  AssemblyRow,
  DisassemblyBody,
  DisassemblyRow,
  PagedList,
  RecipeBody,
  StockDocQuery,
} from '../records'
import { keptRecipeStep } from './recipe'
import { fetchOwnOfDay } from './recognise'
import { factsOfDocument, recordStep } from './record-step'
import { stepOf, type StockDocument } from './stock-documents'

type List = (query: StockDocQuery, extra: Extra) => Promise<PagedList<AssemblyRow | DisassemblyRow> | null>

/** What is saved at one tap. */
interface Made<Body> {
  order: Body
  /** It becomes the recipe of its goods, too. */
  recipe?: RecipeBody | null
}

/** Adds one, or replaces the one with that id. Its `bizDate` comes from `stampSecond`. */
const saveOf = <Body extends AssemblyBody | DisassemblyBody>(
  document: StockDocument,
  list: List,
): SaveKind<Made<Body>> => ({
  name: document.name,
  noun: document.noun,
  steps: [
    recordStep<Made<Body>, Body>(document.name, document.path, ({ order }) => order, {
      view: (id) => get<object | null>(`${document.path}/view`, { id }, { quiet: true }),
      factsOf: (record) => factsOfDocument(record, /^saveAsBom$/),
      async findRows({ bizDate, qty }) {
        const rows = await fetchOwnOfDay((query: StockDocQuery) => list(query, { quiet: true }), bizDate)
        return rows.filter((row) => row.qty === qty)
      },
    }),
    keptRecipeStep(`${document.noun}已保存，但配方没有保存`),
  ],
  pageOf: (booked) => pageUrl(document.detail, { id: booked[document.name] }),
})

const assembly: StockDocument = {
  name: 'assembly',
  noun: '组装单',
  path: '/tenant/inventory/stock/assemble',
  detail: 'pages/inventory/assembly-detail',
}
const disassembly: StockDocument = {
  name: 'disassembly',
  noun: '拆分单',
  path: '/tenant/inventory/stock/disassemble',
  detail: 'pages/inventory/disassembly-detail',
}

export const assemblySave = saveOf<AssemblyBody>(assembly, fetchAssembleList)
export const assemblyVoid = stepOf(assembly, 'void', '作废', 2)
export const disassemblySave = saveOf<DisassemblyBody>(disassembly, fetchDisassembleList)
export const disassemblyVoid = stepOf(disassembly, 'void', '作废', 2)
