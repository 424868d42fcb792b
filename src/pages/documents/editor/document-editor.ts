import { onPageReady, onPageShow, onPageUnload, preparePages, usePage } from '@/platform/pages'
import { createEditor, type EditorSetup } from './editor-state'
import { useDocumentSaving } from './save'
import { onEditorShow, readOpened, readPresets } from './start-up'

/** An editor for the page that calls it in its setup, and the way to save it. */
export function useDocumentEditor(kind: EditorSetup) {
  const { query } = usePage()
  const editor = createEditor(kind, readOpened(kind, query))
  const presets = readPresets(query)
  const saving = useDocumentSaving(editor)
  onPageShow(() => onEditorShow(editor, presets))
  onPageReady(() => void preparePages(['/pages/common/party-select', '/pages/common/doc-success']))
  onPageUnload(() => void (editor.isClosed = true))
  return { editor, ...saving }
}
