/*
 * Describes how a transfer between accounts is saved and deleted, as steps under one path. Whether
 * a call got through is read back from the service: a save through the transfer's facts or
 * matching list rows, a deletion through its view coming back empty.
 */
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchAccountTransferList, fetchAccountTransferView } from '../funds'
import { fetchAllPages } from '../lists'
import type { AccountTransfer, AccountTransferBody, Paging } from '../records'
import { factsOfDocument } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

const QUIET = { quiet: true }
const PATH = '/tenant/funds/account/transfer'

/** Moves money from one account into another. Its `transferDate` comes from `stampSecond`. */
export const accountTransferSave: SaveKind<AccountTransferBody> = {
  name: 'account-transfer',
  noun: '转账单',
  steps: [
    recordStep<AccountTransferBody, AccountTransferBody>('transfer', PATH, (body) => body, {
      view: (id) => fetchAccountTransferView(id, QUIET),
      factsOf: (transfer) => factsOfDocument(transfer),
      // The list knows neither days nor who made one.
      async findRows({ amount }) {
        // The query carries no filter, so the match may stand on any page.
        const rows = await fetchAllPages<AccountTransfer, Paging>(
          (query) => fetchAccountTransferList(query, QUIET),
          {},
        )
        // Amounts are floats, so half a cent is allowed: 0.1 + 0.2 matches 0.3, while 10.01
        // doesn't match 10.
        return rows.filter((row) => Math.abs(row.amount - amount) < 0.005)
      },
    }),
  ],
  pageOf: ({ transfer }) => pageUrl('pages/funds/transfer-detail', { id: transfer }),
}

export const accountTransferDeletion: SaveKind<{ id: number }> = {
  name: 'account-transfer-delete',
  noun: '转账单',
  verb: () => '删除',
  steps: [actionStep('delete', PATH, async ({ id }) => !(await fetchAccountTransferView(id, QUIET)))],
  pageOf: () => pageUrl('pages/funds/transfer'),
}
