/*
 * Checks day texts, displayed formats and calendar steps. Expected instants are reckoned at +08:00
 * while the tested code uses local time, so the machine must be set to that offset.
 */
import { expect, test } from 'vitest'
import {
  dayEndSeconds,
  dayStartSeconds,
  formatDateFromSeconds,
  formatDay,
  formatDayHeading,
  formatDottedDate,
  formatDottedTime,
  formatTimeFromSeconds,
  monthBefore,
  startOfWeek,
} from './dates'

const seconds = (text: string) => Date.parse(`${text}+08:00`) / 1000

test.each([
  ['2024-03-05', '2024-03-05T00:00:00', '2024-03-05T23:59:59'],
  [' 2024-02-29 ', '2024-02-29T00:00:00', '2024-02-29T23:59:59'],
])('the day %j lasts from %s to %s', (text, first, last) => {
  expect([dayStartSeconds(text), dayEndSeconds(text)]).toEqual([seconds(first), seconds(last)])
})

// 2023-02-29 carries over to 1 March, so formatting it back gives another text and it is refused.
// 2024-3-5 fails the same comparison for want of its zeros.
test.each(['', 'abc', '2024-03', '2024-3-5', '2023-02-29', '2024-13-01', '2024-03-05 10:00'])(
  '%j is no day',
  (text) => expect([dayStartSeconds(text), dayEndSeconds(text)]).toEqual([0, 0]),
)

test('an instant is told in local time, or by the fallback', () => {
  const instant = seconds('2024-03-05T09:30:05')
  const formats = [
    formatDateFromSeconds,
    formatTimeFromSeconds,
    formatDottedDate,
    formatDottedTime,
    formatDayHeading,
  ]
  expect(formats.map((format) => format(instant))).toEqual([
    '2024-03-05',
    '2024-03-05 09:30',
    '2024.03.05',
    '2024.03.05 09:30:05',
    '2024.03.05 星期二',
  ])
  expect(formats.map((format) => format(0))).toEqual(['--', '--', '--', '--', ''])
  expect(formatDateFromSeconds(undefined, '')).toBe('')
})

// A month before 31 March 2023 would be 31 February, which carries over to 3 March. 9 June 2024 is
// a Sunday, so its week from Monday began six days earlier.
test.each([
  ['2024-06-09', '2024-06-09', '2024-06-03', '2024-05-09'],
  ['2024-06-10', '2024-06-09', '2024-06-10', '2024-05-10'],
  ['2023-03-31', '2023-03-26', '2023-03-27', '2023-03-03'],
  ['2024-01-01', '2023-12-31', '2024-01-01', '2023-12-01'],
])('the weeks of %s begin on %s and %s, a month before is %s', (day, sunday, monday, before) => {
  const date = new Date(`${day}T12:00`)
  expect([startOfWeek(date, 0), startOfWeek(date, 1), monthBefore(date)].map(formatDay)).toEqual([
    sunday,
    monday,
    before,
  ])
})
