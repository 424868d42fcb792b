import { pageUrl } from '@/utils/navigation'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { ServiceError } from '@/utils/request'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchAccountOverviewView, fetchStoreAccountPage } from '../funds'
import { fetchAllPages } from '../lists'
import type { AccountBody, Paging, SettlementAccount } from '../records'
import { holdsAll, judgeEdit } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

const QUIET = { quiet: true }
const PATH = '/tenant/funds/account/account-overview'
const pageOf = () => pageUrl('pages/funds/account-overview')

/** The balance of an edited account is left out unless somebody typed it: money comes and goes meanwhile. */
export type AccountChange = Omit<AccountBody, 'balance'> & {
  balance?: number
  /** What the account held when another balance was typed. */
  balanceBefore?: number
}

async function fetchNamesakes({ name, storeIds = [] }: AccountChange) {
  const rows = await fetchAllPages<SettlementAccount, Paging>(
    ({ page = 1, pageSize = 100 }) => fetchStoreAccountPage(storeIds[0] ?? 0, name, page, pageSize, QUIET),
    {},
  )
  return rows.filter((row) => row.name === name)
}

const view = (id: number) => fetchAccountOverviewView(id, QUIET)
const factsOf = ({ name, bankName, bankCard, remark }: Partial<AccountChange>) => ({
  ...{ name, bankName, bankCard, remark },
})

const step = recordStep<AccountChange, AccountChange>('account', PATH, (data) => data, {
  view,
  factsOf,
  // Its balance says nothing: money may have moved on it already.
  findRows: fetchNamesakes,
  readKnown: fetchNamesakes,
})

/** An account's form: adds one to its store, or replaces what the one with that id says of itself. */
export const accountSave: SaveKind<AccountChange> = {
  name: 'account',
  noun: '账户',
  steps: [
    {
      ...step,
      async freshen(body) {
        const { balanceBefore, ...change } = body as AccountChange
        if (!change.id) return change
        const account = await fetchAccountOverviewView(change.id, QUIET)
        if (!account) throw new ServiceError('账户不存在或已删除', 1)
        const { balance } = account
        if (change.balance === undefined) return { ...change, balance }
        // A typed balance becomes the balance: it would undo what was booked since.
        if (balanceBefore !== undefined && roundToCents(balance - balanceBefore) !== 0)
          throw new ServiceError(`余额已变为 ${formatMoneyText(balance)}，请核对后再保存`, 1)
        return change
      },
      async find(data, isKnown, read) {
        const { id, balance } = data
        if (!id || balance === undefined) return (await step.find?.(data, isKnown, read)) ?? null
        const now = await view(id)
        // A typed balance that stands there is surely done. Any other moves with every sale, and says nothing.
        if (holdsAll(now, { ...factsOf(data), balance })) return id
        return read && judgeEdit(id, factsOf(data), factsOf(read), now && factsOf(now))
      },
    },
  ],
  pageOf,
}

export const accountDeletion: SaveKind<{ id: number; name: string; remark: string }> = {
  name: 'account-delete',
  noun: '账户',
  verb: () => '删除',
  steps: [actionStep('delete', PATH, async ({ id }) => !(await view(id)))],
  pageOf,
}
