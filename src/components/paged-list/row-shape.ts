/** How a list's rows look while they are on their way. */
export interface RowShape {
  /** Of one row, in design units. */
  height?: number
  /** What leads it: a round letter, a square picture. */
  mark?: 'round' | 'square' | 'none'
  /** The rows begin below a heading, such as their day. */
  headed?: boolean
}
