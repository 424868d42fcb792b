/** What is deleted stays: it leaves the lists, but documents still find its name. */
export interface Stored {
  id: number
  deleted?: boolean
}

/** Records of one kind by id, in the order in which they were made. */
export class Table<T extends Stored> {
  private readonly rows = new Map<number, T>()
  /** Grows with every record that is put in or taken out, not with what changes inside one. */
  revision = 0

  constructor(private readonly changed: () => void = () => {}) {}

  /** Also finds what was deleted. */
  get(id: number): T | undefined {
    return this.rows.get(id)
  }

  /** Finds only what still stands in lists. */
  live(id: number): T | undefined {
    const row = this.rows.get(id)
    return row?.deleted ? undefined : row
  }

  all(): T[] {
    return [...this.rows.values()].filter((row) => !row.deleted)
  }

  everything(): T[] {
    return [...this.rows.values()]
  }

  /** Adds the record, or puts it in the place of the one with its id. */
  put(row: T): T {
    this.rows.set(row.id, row)
    this.revision += 1
    this.changed()
    return row
  }

  /** Takes a record out for good: only for one that no other can name yet. */
  drop(id: number) {
    this.rows.delete(id)
    this.revision += 1
    this.changed()
  }
}
