import type { TabOption } from './nav-tabs.vue'

const LEAST = 60

/**
 * A swipe across a list opens the tab beside the current one: `v-on="tabSwipe(tabs, () => tab, switchTab)"`
 * on what is swiped. One touch moves by one tab at most.
 */
export function tabSwipe(tabs: TabOption[], current: () => number, change: (value: number) => void) {
  let start: Touch | undefined

  function end({ changedTouches: [touch] }: TouchEvent) {
    if (!start || !touch) return
    const dx = touch.clientX - start.clientX
    const dy = touch.clientY - start.clientY
    if (Math.abs(dx) < LEAST || Math.abs(dx) < Math.abs(dy)) return
    start = undefined
    const place = tabs.findIndex(({ value = 0 }) => value === current())
    const next = tabs[place + (dx < 0 ? 1 : -1)]
    if (next) change(next.value ?? 0)
  }

  return {
    touchstartPassive: (event: TouchEvent) => (start = event.touches[0]),
    touchendPassive: end,
    touchcancelPassive: end,
  }
}
