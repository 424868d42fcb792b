import type { Category } from '@/api/records'

/** Every category by its path from the top. A node without a name or id hides its whole branch. */
export function flattenCategoryPaths(tree: Category[]): Array<{ value: number; label: string }> {
  const found = new Map<number, string>()
  const walk = (nodes: Category[], parent: string) => {
    for (const { id, name, children } of nodes) {
      if (!name || id <= 0) continue
      const path = parent ? `${parent}/${name}` : name
      if (!found.has(id)) found.set(id, path)
      walk(children ?? [], path)
    }
  }
  walk(tree, '')
  return [...found].map(([value, label]) => ({ value, label }))
}
