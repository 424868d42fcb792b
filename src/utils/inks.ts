const inks = [
  { bar: '#5b8cff', ink: '#2b59d9', ground: '#e9f0ff' },
  { bar: '#f2789f', ink: '#bb2c5e', ground: '#fde9f0' },
  { bar: '#a27bf3', ink: '#7438e0', ground: '#f1ebfe' },
  { bar: '#ffb14e', ink: '#a85200', ground: '#fff1e0' },
  { bar: '#4cc38a', ink: '#1a7849', ground: '#e3f6ec' },
  { bar: '#00c9dd', ink: '#007a8c', ground: '#e0f7fa' },
] as const
const none = { bar: '#b6bbc2', ink: '#50565e', ground: '#eceff2' } as const

/**
 * The colour that a name has wherever it shows up, worked out from the name alone. The first divisor keeps
 * the usual price levels apart.
 */
export function inkOf(name = '') {
  const sum = [...name].reduce((total, letter) => total + letter.codePointAt(0)!, 0)
  return name ? inks[(sum % 327) % inks.length]! : none
}
