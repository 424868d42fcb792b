/*
 * Plays single touches through `tabSwipe` and checks the tab they lead to, around the least
 * distance of 60, for steep moves and at both ends of the tabs.
 */
import { expect, test } from 'vitest'
import { tabSwipe } from './tab-swipe'

const at = (clientX: number, clientY: number) => ({ clientX, clientY }) as Touch

test.each([
  { from: 1, dx: -60, dy: 59, to: 2 },
  { from: 1, dx: 60, dy: 0, to: 0 },
  { from: 1, dx: -59, dy: 0, to: 1 },
  { from: 1, dx: 80, dy: -81, to: 1 },
  { from: 2, dx: -200, dy: 0, to: 2 },
  { from: 0, dx: 200, dy: 0, to: 0 },
])('from tab $from, $dx across and $dy down leads to tab $to', ({ from, dx, dy, to }) => {
  let tab = from
  // The first tab has no `value` and counts as 0.
  const swipe = tabSwipe(
    [{}, { value: 1 }, { value: 2 }],
    () => tab,
    (value) => (tab = value),
  )
  swipe.touchstartPassive({ touches: [at(200, 300)] } as unknown as TouchEvent)
  const end = { changedTouches: [at(200 + dx, 300 + dy)] } as unknown as TouchEvent
  swipe.touchendPassive(end)
  // A swipe that counted has cleared `start`, so this does nothing more.
  swipe.touchcancelPassive(end)
  expect(tab).toBe(to)
})
