/** A node of any category tree. */
export interface CategoryNode {
  id: number
  name: string
  /** 0 is disabled. */
  status?: number
  children?: CategoryNode[] | null
}

/** One category of a tree that is shown as a list: before those below it. */
export interface CategoryRow {
  /** Its places from the top, as in "/0/2": an id may stand in the tree twice. */
  key: string
  id: number
  name: string
  /** With the names above it: "饮料/茶". */
  path: string
  /** 0 at the top. */
  level: number
  /** What must be unfolded for it to be seen. */
  parentKeys: string[]
  hasChildren: boolean
  isDisabled: boolean
  /** Its own id and those of all below it: what a list is narrowed by. */
  subIds: number[]
}

/** A node without a name or an id hides its branch. */
export function flattenCategoryTree(
  nodes: readonly CategoryNode[] | null | undefined,
  parent?: CategoryRow,
): CategoryRow[] {
  return (nodes ?? []).flatMap(({ id, name, status, children }, place) => {
    if (!name || id <= 0) return []
    const row: CategoryRow = {
      key: `${parent?.key ?? ''}/${place}`,
      id,
      name,
      path: parent ? `${parent.path}/${name}` : name,
      level: parent ? parent.level + 1 : 0,
      parentKeys: parent ? [...parent.parentKeys, parent.key] : [],
      hasChildren: !!children?.length,
      isDisabled: status === 0,
      subIds: [],
    }
    const below = flattenCategoryTree(children, row)
    row.subIds = [id, ...below.map((node) => node.id)]
    return [row, ...below]
  })
}

/** The rows whose parents are all unfolded. */
export const visibleCategoryRows = (rows: CategoryRow[], unfolded: ReadonlySet<string>): CategoryRow[] =>
  rows.filter(({ parentKeys }) => parentKeys.every((key) => unfolded.has(key)))
