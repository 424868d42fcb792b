import type { Page } from '@playwright/test'

interface Point {
  x: number
  y: number
}

/** One finger across the glass, as the phone reports it. */
export async function swipe(page: Page, from: Point, to: Point, steps = 8) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await send('touchStart', from)
  for (let step = 1; step <= steps; step++) {
    const part = step / steps
    await send('touchMove', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part })
  }
  await send('touchEnd')
  await session.detach()
}
