import { fetchGoodsView } from '../goods'
import { fetchPackageView } from '../packages'
import { deletionOf, statusOf, type RecordKind } from './record-actions'

const goods: RecordKind = {
  name: 'goods',
  noun: '商品',
  path: '/tenant/goods/goods/mgr',
  view: fetchGoodsView,
}
const pack: RecordKind = {
  name: 'package',
  noun: '套餐',
  path: '/tenant/goods/goods/package',
  view: fetchPackageView,
}

export const goodsStatus = statusOf(goods)
export const goodsDeletion = deletionOf(goods)
export const packageStatus = statusOf(pack)
export const packageDeletion = deletionOf(pack)
