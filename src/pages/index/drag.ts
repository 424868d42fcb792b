export const COLUMNS = 4

/** The grid as measured when a drag begins, in window coordinates. */
export interface GridBox {
  left: number
  top: number
  columnWidth: number
  rowHeight: number
}

const within = (value: number, highest: number) => Math.min(Math.max(value, 0), highest)

/** The place of the grid that lies under the finger; beyond its edges the nearest one. */
export function placeAt(box: GridBox, x: number, y: number, count: number): number {
  const column = within(Math.floor((x - box.left) / box.columnWidth), COLUMNS - 1)
  const row = within(Math.floor((y - box.top) / box.rowHeight), Math.ceil(count / COLUMNS) - 1)
  return Math.min(row * COLUMNS + column, count - 1)
}

export function moveItem<T>(list: readonly T[], from: number, to: number): T[] {
  const moved = [...list]
  moved.splice(to, 0, ...moved.splice(from, 1))
  return moved
}
