export type Indexes = [number, number, number]

/** Where the columns open: a cell that is not there becomes the first. */
export function startIndexes(columns: string[][], wanted: number[]): Indexes {
  const start = (column: 0 | 1 | 2) => {
    const index = wanted[column] ?? 0
    return index >= 0 && index < (columns[column]?.length ?? 0) ? index : 0
  }
  return [start(0), start(1), start(2)]
}

/** Later columns depend on this one and begin anew. */
export const chooseCell = (indexes: Indexes, column: number, index: number): Indexes =>
  indexes.map((chosen, at) => (at === column ? index : at > column ? 0 : chosen)) as Indexes
