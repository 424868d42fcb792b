/*
 * Opens an editor on a test shop's records, loads its source document and hands it over once
 * warehouses and accounts are ready.
 */
import { expect, vi } from 'vitest'
import type { Client } from '../../../../service/testing'
import { createEditor, type Editor, type EditorSetup, type Opened } from './editor-state'
import { loadSourceDocument } from './source'
import { leaveAmountBox } from './totals'

/** The editor as its page has it once everything has arrived. */
export async function openEditor<Data>(
  { service }: Client,
  setup: EditorSetup<Data>,
  by: Opened['by'],
  id: number,
  itemIds: number[] = [],
): Promise<Editor> {
  const editor = createEditor(setup as EditorSetup, { by, id, itemIds })
  editor.settings.enableUnitDiscount = editor.hasSettings = true
  editor.bizDate = service.clock.seconds
  editor.stores = service.books.stores.all().filter(({ status }) => status)
  await loadSourceDocument(editor)
  // Both lists load on their own, so their states are polled; one that ends as 'failed' makes the
  // wait time out.
  await vi.waitFor(() => expect([editor.warehousesState, editor.accountsState]).toEqual(['ready', 'ready']), {
    interval: 1,
  })
  expect(editor.sourceState).toBe('ready')
  leaveAmountBox(editor)
  return editor
}
