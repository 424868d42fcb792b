/*
 * Binds goods and packages to their saves and wording for `useRowChanges`; without a `failure`
 * text, a refused package deletion shows the bare reason.
 */
import { goodsDeletion, goodsStatus, packageDeletion, packageStatus } from '@/api/saves/goods-actions'
import type { RowKind } from './row-changes'

export const goodsKind: RowKind = {
  noun: '商品',
  status: goodsStatus,
  deletion: goodsDeletion,
  ask: () => '删除该商品？删除后不可恢复',
  failure: '删除失败：',
}
export const packageKind: RowKind = {
  noun: '套餐',
  status: packageStatus,
  deletion: packageDeletion,
  ask: ({ name }) => `确认删除「${name}」？`,
}
