import { pageUrl } from '@/utils/navigation'
import { ServiceError } from '@/utils/request'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchAccountOverviewView, fetchStoreAccountPage } from '../funds'
import { fetchAllPages } from '../lists'
import type { AccountBody, Paging, SettlementAccount } from '../records'
import { findEqual, holdsAll } from './recognise'

const QUIET = { quiet: true }
const PATH = '/tenant/funds/account/account-overview'
const pageOf = () => pageUrl('pages/funds/account-overview')

/** The balance of an edited account is left out unless somebody typed it: money comes and goes meanwhile. */
export type AccountChange = Omit<AccountBody, 'balance'> & { balance?: number }

const fetchOfStore = (storeId: number, name: string) =>
  fetchAllPages<SettlementAccount, Paging>(
    ({ page = 1, pageSize = 100 }) => fetchStoreAccountPage(storeId, name, page, pageSize, QUIET),
    {},
  )

/** An account's form: adds one to its store, or replaces what the one with that id says of itself. */
export const accountSave: SaveKind<AccountChange> = {
  name: 'account',
  noun: '账户',
  steps: [
    {
      name: 'account',
      path: ({ id }) => `${PATH}/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      async freshen(body) {
        const { id = 0, balance } = body as AccountChange
        if (balance !== undefined) return body
        const account = await fetchAccountOverviewView(id, QUIET)
        if (!account) throw new ServiceError('账户不存在或已删除', 1)
        return { ...body, balance: account.balance }
      },
      // A typed balance becomes the balance: sent again, it would undo what was booked since.
      isRepeatable: ({ id = 0, balance }) => id > 0 && balance === undefined,
      async find({ id = 0, storeIds = [], ...sent }, isKnown) {
        const isIt = async (found: number) => holdsAll(await fetchAccountOverviewView(found, QUIET), sent)
        if (id) return sent.balance !== undefined && (await isIt(id)) ? id : null
        const rows = await fetchOfStore(storeIds[0] ?? 0, sent.name)
        return findEqual(
          rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
          isIt,
        )
      },
    },
  ],
  pageOf,
}

export const accountDeletion: SaveKind<{ id: number; name: string; remark: string }> = {
  name: 'account-delete',
  noun: '账户',
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${PATH}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await fetchAccountOverviewView(id, QUIET)) ? null : id),
    },
  ],
  pageOf,
}
