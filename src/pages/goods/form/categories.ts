import type { Category } from '@/api/records'

/** The category that a path such as "食品>饮料" leads to from the top. */
export function matchCategoryPath(tree: readonly Category[], path: string): Category | null {
  const names = path
    .split('>')
    .map((name) => name.trim())
    .filter(Boolean)
  const find = (nodes: readonly Category[], depth: number): Category | null => {
    for (const node of nodes) {
      if ((node.name ?? '').trim() !== names[depth]) continue
      const found = depth === names.length - 1 ? node : find(node.children ?? [], depth + 1)
      if (found) return found
    }
    return null
  }
  return names.length ? find(tree, 0) : null
}
