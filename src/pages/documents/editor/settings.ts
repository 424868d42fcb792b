/*
 * Reads the system settings into an editor, where 1 means on, and refreshes its totals afterwards.
 * The running read is kept in editor.loads, so that whoever depends on the settings can wait for
 * it before asking again.
 */
import type { SystemSetting } from '@/api/records'
import { fetchSystemSetting } from '@/api/settings'
import { defaultSettings, type Editor } from './editor-state'
import { refreshTotals } from './totals'

/** Some of the settings speak of sales alone. */
function adaptToPurchase({ settings, kind: { role } }: Editor, isOn: (key: keyof SystemSetting) => boolean) {
  settings.lowPriceAlert = settings.showGrossProfit = false
  settings.saleFullPayment = role === 'order' && isOn('purchaseFullPayment')
  if (role === 'preorder') settings.enableUnitDiscount = false
}

async function readSettings(editor: Editor) {
  try {
    const reply = await fetchSystemSetting()
    // An empty reply counts as an answer too: the defaults stay and nobody asks again.
    editor.hasSettings = true
    if (!reply) return
    const isOn = (key: keyof SystemSetting) => reply[key] === 1
    const keys = Object.keys(defaultSettings) as Array<keyof typeof defaultSettings>
    for (const key of keys) editor.settings[key] = isOn(key)
    // Has to follow the copying, whose values it overrides.
    if (editor.kind.side === 'purchase') adaptToPurchase(editor, isOn)
    refreshTotals(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} sys]`, error)
  }
}

export const loadSettings = (editor: Editor) => (editor.loads.settings = readSettings(editor))

/** For those who can't do without them: asked for once more where they didn't come. */
export async function needSettings(editor: Editor): Promise<boolean> {
  // A failed read doesn't reject; it only leaves hasSettings false.
  await editor.loads.settings
  if (!editor.hasSettings) await loadSettings(editor)
  return editor.hasSettings
}
