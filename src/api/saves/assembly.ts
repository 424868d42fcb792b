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
import { factsOfDocument, fetchOwnOfDay } from './recognise'
import { recordStep } from './record-step'
import { stepOf, type StockDocument } from './stock-documents'

type List = (query: StockDocQuery, extra: Extra) => Promise<PagedList<AssemblyRow | DisassemblyRow> | null>

/** What is saved at one tap. */
interface Made {
  order: AssemblyBody | DisassemblyBody
  /** It becomes the recipe of its goods, too. */
  recipe?: RecipeBody | null
}

const lists: Record<'assembly' | 'disassembly', List> = {
  assembly: fetchAssembleList,
  disassembly: fetchDisassembleList,
}
/** What the user has made on the day of an order. */
export const fetchOwnOrders = (name: keyof typeof lists, bizDate: number) =>
  fetchOwnOfDay((query: StockDocQuery) => lists[name](query, { quiet: true }), bizDate)

/** Adds one, or replaces the one with that id. They have a day alone: lists ask for them by its first second. */
const saveOf = (document: StockDocument & { name: keyof typeof lists }): SaveKind<Made> => ({
  name: document.name,
  noun: document.noun,
  steps: [
    recordStep(document.name, document.path, ({ order }) => order, {
      view: (id) => get<object | null>(`${document.path}/view`, { id }, { quiet: true }),
      factsOf: (record) => factsOfDocument(record, /^saveAsBom$/),
      findRows: async ({ bizDate, qty }) =>
        (await fetchOwnOrders(document.name, bizDate)).filter((row) => row.qty === qty),
      readKnown: ({ bizDate }) => fetchOwnOrders(document.name, bizDate),
    }),
    keptRecipeStep(`${document.noun}已保存，但配方没有保存`),
  ],
  pageOf: (booked) => pageUrl(document.detail, { id: booked[document.name] }),
})

const assembly = {
  name: 'assembly',
  noun: '组装单',
  path: '/tenant/inventory/stock/assemble',
  detail: 'pages/inventory/assembly-detail',
} as const
const disassembly = {
  name: 'disassembly',
  noun: '拆分单',
  path: '/tenant/inventory/stock/disassemble',
  detail: 'pages/inventory/disassembly-detail',
} as const

export const assemblySave = saveOf(assembly)
export const assemblyVoid = stepOf(assembly, 'void', '作废', 2)
export const disassemblySave = saveOf(disassembly)
export const disassemblyVoid = stepOf(disassembly, 'void', '作废', 2)
