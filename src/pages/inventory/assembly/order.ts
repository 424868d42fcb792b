import type { AssemblyBody, AssemblyOrder, DisassemblyBody, DisassemblyOrder, Recipe } from '@/api/records'
import { dayStartSeconds, formatDateFromSeconds, parseDay, today } from '@/utils/dates'
import {
  costOf,
  newComposition,
  toCount,
  type Composition,
  type Goods,
  type Part,
  type Warehouse,
} from './composition'
import type { CompositionKind, OrderKind } from './kinds'

/** An assembly or disassembly while it is made or changed. */
export interface Order extends Composition {
  storeId: number
  storeName: string
  /** Pays the fee. */
  accountId: number
  accountName: string
  /** Who does the work. */
  salesmanId: number
  salesmanName: string
  /** "YYYY-MM-DD" */
  date: string
  fee: number
  remark: string
  /** What is saved becomes the recipe of its goods, too. */
  isRecipe: boolean
  /** Where the parts came from, and how much of the goods they make there. */
  recipe: { skuId: number; unitName: string; quantity: number } | null
  /** What it was when its editing began. */
  saved: {
    record: SavedOrder
    id: number
    storeId: number
    accountId: number
    accountName: string
    warehouses: Warehouse[]
  } | null
}

export const newOrder = (): Order => ({
  ...newComposition(),
  storeId: 0,
  storeName: '',
  accountId: 0,
  accountName: '',
  salesmanId: 0,
  salesmanName: '',
  date: today(),
  fee: 0,
  remark: '',
  isRecipe: false,
  recipe: null,
  saved: null,
})

type SavedGoods = Partial<Omit<AssemblyOrder['items'][number], 'sort'>>

const readGoods = (goods: SavedGoods) => ({
  goodsId: goods.goodsId ?? 0,
  skuId: goods.skuId ?? 0,
  goodsName: goods.goodsName ?? '',
  specText: goods.goodsSpec ?? '',
  goodsCode: goods.goodsCode ?? '',
  image: goods.image ?? '',
  unitId: goods.unitId ?? 0,
  unitName: goods.unitName ?? '',
})

const readPart = (item: SavedGoods): Part => ({
  ...readGoods(item),
  id: item.id ?? 0,
  warehouseId: item.warehouseId ?? 0,
  warehouseName: item.warehouseName ?? '',
  // Counts are whole where they are typed; a saved one may have been weighed elsewhere.
  quantity: item.qty ?? 0,
  unitCost: item.unitCost ?? 0,
  remark: item.remark ?? '',
})

/** Either of them: each has its own names for its number and its fee. */
export type SavedOrder = Partial<AssemblyOrder & DisassemblyOrder>

export function readOrder(order: SavedOrder): Order {
  const { id = 0, bizDate = 0, storeId = 0, accountId = 0, accountName = '' } = order
  const { warehouseId = 0, warehouseName = '' } = order
  const parts = (order.items ?? []).map(readPart)
  return {
    ...newOrder(),
    whole: readGoods(order),
    quantity: order.qty || 1,
    isCounted: true,
    parts,
    ...{ warehouseId, warehouseName, storeId, accountId, accountName },
    storeName: order.storeName ?? '',
    salesmanId: order.operatorId ?? 0,
    salesmanName: order.operatorName ?? '',
    date: formatDateFromSeconds(bizDate, today()),
    fee: order.assemblyFee ?? order.disassemblyFee ?? 0,
    remark: order.remark ?? '',
    saved: {
      record: order,
      ...{ id, storeId, accountId, accountName },
      warehouses: [{ warehouseId, warehouseName }, ...parts].map((place) => ({
        warehouseId: place.warehouseId,
        warehouseName: place.warehouseName,
      })),
    },
  }
}

/** One making of a recipe. What is made lies, and its parts are taken, where the document says. */
export function applyRecipe(order: Order, recipe: Partial<Recipe> & { item?: SavedGoods | null }) {
  const { warehouseId, warehouseName } = order
  const goods = readGoods(recipe.item ?? recipe)
  const unitName = goods.unitName || order.whole?.unitName || '件'
  const made = toCount(recipe.qty, 1)
  order.whole = { ...goods, unitName }
  order.recipe = { skuId: goods.skuId, unitName, quantity: made }
  if (!order.isCounted) order.quantity = made
  order.parts = (recipe.items ?? []).map((item: SavedGoods & { quantity?: number }) => {
    const quantity = toCount(item.qty ?? item.quantity ?? 1)
    return {
      ...readPart(item),
      ...{ id: 0, remark: '', warehouseId, warehouseName, quantity, recipeQuantity: quantity },
      unitName: item.unitName || '件',
    }
  })
}

/** What keeps a composition from being saved: a line is named by its place. */
export function findPartProblem(kind: CompositionKind, parts: readonly Part[], noWarehouse = ''): string {
  for (const [at, part] of parts.entries()) {
    const name = `${kind.part}${at + 1}`
    if (part.goodsId <= 0) return `${name}未选商品`
    if (noWarehouse && part.warehouseId <= 0) return `${name}${noWarehouse}`
    if (part.quantity <= 0) return `${name}数量必须大于 0`
  }
  return ''
}

/** What keeps an order from being saved; empty when nothing does. */
export function findProblem(kind: OrderKind, order: Order): string {
  if (order.storeId <= 0) return '请选择门店'
  if (!order.whole || order.whole.goodsId <= 0) return kind.noWhole
  if (order.warehouseId <= 0) return kind.noWarehouse
  if (!order.parts.length) return kind.noParts
  const problem = findPartProblem(kind, order.parts, kind.noPartWarehouse)
  return problem || (parseDay(order.date) ? '' : '请选择单据日期')
}

const buildGoods = ({ goodsId, skuId, unitId, goodsName, specText, goodsCode, image, unitName }: Goods) => ({
  ...{ goodsId, skuId, unitId, goodsName, goodsSpec: specText, goodsCode, goodsBarcode: '', image, unitName },
})

/** `account` is the account as the user reads it; each kind has a name of its own for its fee. */
function buildOrder<Fee extends object, More extends object>(
  order: Order,
  account: string,
  fee: Fee,
  more: More,
) {
  const { whole, warehouseId, quantity, parts, storeId, accountId, salesmanId, salesmanName, remark } = order
  return {
    bizDate: dayStartSeconds(order.date),
    storeId,
    ...buildGoods(whole!),
    warehouseId,
    qty: quantity,
    unitCost: costOf(order, order.fee).each,
    ...fee,
    accountId,
    accountName: account,
    operatorId: salesmanId,
    operatorName: salesmanName,
    remark,
    ...more,
    items: parts.map((part, sort) => ({
      id: part.id,
      ...buildGoods(part),
      warehouseId: part.warehouseId,
      qty: part.quantity,
      unitCost: part.unitCost,
      remark: part.remark,
      sort,
    })),
    ...(order.saved ? { id: order.saved.id } : {}),
  }
}

export const buildAssembly = (order: Order, account: string): AssemblyBody =>
  buildOrder(order, account, { assemblyFee: order.fee }, { saveAsBom: order.isRecipe ? 1 : 0 })

export const buildDisassembly = (order: Order, account: string): DisassemblyBody =>
  buildOrder(order, account, { disassemblyFee: order.fee }, {})
