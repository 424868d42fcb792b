/*
 * Checks how a message's time and tag are worded, with the clock held in June 2025 for the dates.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatMessageTime, toMessageRow } from './message'

afterEach(() => void vi.useRealTimers())

// At +08:00 the second and third instants are the last second of 2024 and the first of 2025, so
// the local year decides.
test.each([
  ['2025-03-08T06:05:59Z', '03-08 14:05'],
  ['2024-12-31T15:59:59Z', '2024-12-31'],
  ['2024-12-31T16:00:00Z', '01-01 00:00'],
])('a message of %s is dated %s', (instant, text) => {
  vi.useFakeTimers({ now: new Date('2025-06-01T00:00:00Z') })
  expect(formatMessageTime(Date.parse(instant) / 1000)).toBe(text)
  expect(formatMessageTime(0)).toBe('')
})

test('a tag that nobody knows has no text and a plain style', () => {
  const message = { id: 1, title: '', content: '', isRead: 0, createdAt: 0 }
  expect(toMessageRow({ ...message, tag: 'danger' })).toMatchObject({ tagText: '紧急', tone: 'danger' })
  // Every plain object inherits toString, so a bare lookup would find a function here.
  expect(toMessageRow({ ...message, tag: 'toString' as 'info' })).toMatchObject({
    tagText: '',
    tone: 'plain',
  })
})
