/*
 * Checks that a nested tree becomes a flat list, and that the unfolded keys decide which rows
 * show.
 */
import { expect, test } from 'vitest'
import { flattenCategoryTree, visibleCategoryRows } from './category-tree'

const tree = [
  { id: 1, name: '饮料', children: [{ id: 2, name: '茶', children: [{ id: 3, name: '红茶' }] }] },
  { id: 4, name: '', children: [{ id: 5, name: '藏着' }] },
  { id: 6, name: '文具' },
]

test('a tree as a list: parents first, each with all below it', () => {
  const rows = flattenCategoryTree(tree)
  // Node 4 has no name, so it and its child 5 are missing; 文具 still has the key "/2", because keys
  // count places in the tree, not in the list.
  expect(rows.map(({ key, path, level, subIds }) => [key, path, level, subIds])).toEqual([
    ['/0', '饮料', 0, [1, 2, 3]],
    ['/0/0', '饮料/茶', 1, [2, 3]],
    ['/0/0/0', '饮料/茶/红茶', 2, [3]],
    ['/2', '文具', 0, [6]],
  ])
  const names = (...unfolded: string[]) =>
    visibleCategoryRows(rows, new Set(unfolded)).map(({ name }) => name)
  expect(names()).toEqual(['饮料', '文具'])
  // What is folded away stays so, whatever is unfolded beneath.
  expect(names('/0/0')).toEqual(['饮料', '文具'])
  expect(names('/0', '/0/0')).toEqual(['饮料', '茶', '红茶', '文具'])
})
