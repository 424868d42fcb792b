import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Of several requests the latest counts. `const isLatest = latest()` before asking; a reply for which
 * `isLatest()` is false belongs to an earlier choice, or to a page that is gone, and is dropped. Asked with
 * `askWhile(isLatest, () => fetchRows(…))`, it isn't even sent when its turn comes too late.
 */
export function useLatest() {
  let turn = 0
  const begin = () => {
    const mine = ++turn
    return () => mine === turn
  }
  const latest = Object.assign(begin, {
    /** What is still on its way counts no more. */
    drop: () => void turn++,
  })
  if (getCurrentScope()) onScopeDispose(latest.drop)
  return latest
}
