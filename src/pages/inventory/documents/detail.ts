const STATES = {
  0: 'wait',
  1: 'done',
  2: 'off',
} as const

/** How far a document is; what isn't known counts as not begun. */
export const stateOf = (status: number): 'wait' | 'done' | 'off' => STATES[status as 0] ?? 'wait'

export const COUNT_LABELS = { wait: '待盘点', done: '已完成', off: '已作废' }

/** A count that agrees with the books is told as "+0". */
export const profitLossText = (value: number): string => `${value >= 0 ? '+' : ''}${value}`
