/** Whether a store, a warehouse or an account is in use. */
export const STATES = [
  { value: 1, label: '启用' },
  { value: 0, label: '禁用' },
]

export const stateText = (status: number): string => (status === 1 ? '启用' : '禁用')
