/*
 * Saves and voids incomes and expenses that don't come from goods. Both kinds behave alike, so
 * `savesOf` builds a pair of saves for each from its noun and its list and view calls.
 * `otherMoney` holds the pairs by kind.
 */
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type { Extra } from '../call'
import {
  fetchOtherExpenseList,
  fetchOtherExpenseView,
  fetchOtherIncomeList,
  fetchOtherIncomeView,
} from '../funds'
import type { MoneyDocQuery, OtherExpenseBody, OtherIncomeBody, PagedList } from '../records'
import { factsOfDocument, fetchOwnOfDay } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

const QUIET = { quiet: true }

/**
 * The fields that incomes and expenses have in common, and all that finding or voiding one needs.
 */
interface OtherDocument {
  id: number
  bizDate: number
  amount: number
  isVoid: number
}
interface OtherCalls {
  kind: 'income' | 'expense'
  noun: string
  list(query: MoneyDocQuery, extra: Extra): Promise<PagedList<OtherDocument> | null>
  view(id: number, extra: Extra): Promise<OtherDocument | null>
}

/** Adds one or replaces the one with that id, and voids one. Its `bizDate` comes from `stampSecond`. */
function savesOf({ kind, noun, list, view }: OtherCalls) {
  const name = `other-${kind}`
  // The `income` segment stays for both kinds: an expense goes to
  // `/tenant/funds/income/other-expense`.
  const path = `/tenant/funds/income/${name}`
  const save: SaveKind<OtherIncomeBody | OtherExpenseBody> = {
    name,
    noun,
    steps: [
      recordStep('document', path, (body) => body, {
        view: (id) => view(id, QUIET),
        factsOf: factsOfDocument,
        async findRows({ bizDate, amount }) {
          const rows = await fetchOwnOfDay((query: MoneyDocQuery) => list(query, QUIET), bizDate)
          // The user's own documents of that day are narrowed by amount, with half a cent allowed
          // for float error: 20.004 matches 20, 20.01 doesn't.
          return rows.filter((row) => Math.abs(row.amount - amount) < 0.005)
        },
      }),
    ],
    pageOf: ({ document }) => pageUrl('pages/funds/other-detail', { kind, id: document }),
  }
  const voiding: SaveKind<{ id: number }> = {
    name: `${name}-void`,
    noun,
    verb: () => '作废',
    steps: [actionStep('void', path, async ({ id }) => (await view(id, QUIET))?.isVoid === 1)],
    // Booked ids go by the step's name, hence `void` here and `document` after a save.
    pageOf: (booked) => pageUrl('pages/funds/other-detail', { kind, id: booked.void }),
  }
  return { save, voiding }
}

/** Money that came in or went out beside the goods. */
export const otherMoney = {
  income: savesOf({
    kind: 'income',
    noun: '其他收入',
    list: fetchOtherIncomeList,
    view: fetchOtherIncomeView,
  }),
  expense: savesOf({
    kind: 'expense',
    noun: '其他支出',
    list: fetchOtherExpenseList,
    view: fetchOtherExpenseView,
  }),
}
