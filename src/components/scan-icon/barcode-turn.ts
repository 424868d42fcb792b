/**
 * The scanning page answers through an event that every mounted button hears. The code belongs to the one
 * that was tapped: a form over another form must not fill in both.
 */
let waiting: symbol | null = null

export function awaitBarcode(button: symbol) {
  waiting = button
}

/** True once for the button that was tapped last. */
export function claimBarcode(button: symbol): boolean {
  if (waiting !== button) return false
  waiting = null
  return true
}

export function forgetBarcode(button: symbol) {
  if (waiting === button) waiting = null
}
