/** A local day as "YYYY-MM-DD". Days and months out of range carry over, as in day 0 of March. */
export function dayText(year: number, month: number, day: number): string {
  const date = new Date(year, month, day)
  const two = (value: number) => String(value).padStart(2, '0')
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

export function todayText(now = new Date()): string {
  return dayText(now.getFullYear(), now.getMonth(), now.getDate())
}
