/*
 * Builds the menu entry that flips a document's invoice mark between 0 and 1.
 */
import IconReceipt from '~icons/IconReceipt'
import type { DocumentChange } from '@/api/saves/document-change'
import type { MoreAction } from './more-sheet.vue'

interface Invoiced {
  id: number
  record: { invoiceStatus?: number } | null
  change(take: () => DocumentChange['change'], done: string): Promise<boolean>
}

/** Orders are marked once their invoice is written, and back. */
export function invoiceAction({ id, record, change }: Invoiced): MoreAction {
  // Read once, when the entry is built, so label, value sent and done text agree; a null record
  // counts as not written.
  const isWritten = record?.invoiceStatus === 1
  return {
    icon: IconReceipt,
    text: isWritten ? '改为未开票' : '改为已开票',
    run: () =>
      change(
        () => ({ call: 'update-invoice', id, invoiceStatus: isWritten ? 0 : 1 }),
        isWritten ? '已标记为未开票' : '已标记为已开票',
      ),
  }
}
