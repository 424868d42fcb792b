import { test as base } from '@playwright/test'

/** Every test begins in this moment, whenever it runs: no figure of today or of this month hangs on the calendar. */
const START = Date.parse('2026-12-23T14:00:00+08:00')

/** Runs in the test and in its pages. */
function moveTime(milliseconds: number) {
  const RealDate = Date
  class MovedDate extends RealDate {
    constructor(...parts: [] | [number]) {
      super(...((parts.length ? parts : [MovedDate.now()]) as [number]))
    }
    static override now() {
      return RealDate.now() + milliseconds
    }
  }
  globalThis.Date = MovedDate as DateConstructor
}

export const test = base.extend<{ day: void }>({
  day: [
    async ({ context }, use) => {
      const RealDate = Date
      const distance = START - Date.now()
      await context.addInitScript(moveTime, distance)
      moveTime(distance)
      await use()
      globalThis.Date = RealDate
    },
    { auto: true },
  ],
})
