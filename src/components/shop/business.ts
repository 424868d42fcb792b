/** How a shop sells, in the order in which it is offered. */
const patterns = {
  wholesale: '批发',
  retail: '零售',
  both_wholesale: '批零兼营（批发为主）',
  both_retail: '批零兼营（零售为主）',
} as const

const keys = Object.keys(patterns) as Array<keyof typeof patterns>

export const PATTERN_OPTIONS = keys.map((key, id) => ({ id, label: patterns[key] }))
export const patternAt = (place: number): string => keys[place] ?? ''
/** -1 for a shop that chose none. */
export const placeOfPattern = (pattern: string): number => (keys as string[]).indexOf(pattern)
export const patternText = (pattern: string): string => PATTERN_OPTIONS[placeOfPattern(pattern)]?.label ?? ''
