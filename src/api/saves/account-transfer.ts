import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchAccountTransferList, fetchAccountTransferView } from '../funds'
import { fetchAllPages } from '../lists'
import type { AccountTransfer, AccountTransferBody, Paging } from '../records'

const QUIET = { quiet: true }
const PATH = '/tenant/funds/account/transfer'

/** Moves money from one account into another. Its `transferDate` comes from `stampSecond`. */
export const accountTransferSave: SaveKind<AccountTransferBody> = {
  name: 'account-transfer',
  noun: '转账单',
  steps: [
    {
      name: 'transfer',
      path: () => `${PATH}/add`,
      body: (body) => body,
      // The list knows neither days nor who made one.
      async find({ transferDate, amount }, isKnown) {
        const rows = await fetchAllPages<AccountTransfer, Paging>(
          (query) => fetchAccountTransferList(query, QUIET),
          {},
        )
        const isIt = (row: AccountTransfer) =>
          row.transferDate === transferDate && Math.abs(row.amount - amount) < 0.005 && !isKnown(row.id)
        return rows.find(isIt)?.id ?? null
      },
    },
  ],
  pageOf: ({ transfer }) => pageUrl('pages/funds/transfer-detail', { id: transfer }),
}

export const accountTransferDeletion: SaveKind<{ id: number }> = {
  name: 'account-transfer-delete',
  noun: '转账单',
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${PATH}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await fetchAccountTransferView(id, QUIET)) ? null : id),
    },
  ],
  pageOf: () => pageUrl('pages/funds/transfer'),
}
