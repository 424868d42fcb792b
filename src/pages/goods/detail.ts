/*
 * Loads the names behind the ids of a goods and turns both into the texts of its detail page.
 * `loadGoodsNames` asks for all lists at once, and a list that fails becomes empty.
 * `describeGoods` takes the goods with those names and fetches nothing itself, so it can be called
 * again whenever either changes.
 */
import { fetchPriceLevels } from '@/api/customers'
import { fetchGoodsCategoryList, fetchGoodsSpecList, fetchGoodsUnitList } from '@/api/goods'
import { fetchAllPages } from '@/api/lists'
import type { Goods, Named, PriceLevel } from '@/api/records'
import type { Facts } from '@/components/fact-list/facts'
import { flattenCategoryTree } from '@/utils/category-tree'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import { sortPriceLevels } from '@/utils/price-levels'
import { readGoods } from './form/load'
import { nameOf } from './form/record'
import { describeRates } from './form/units'
import { fetchSupplierName } from './supplier-name'

/** Names for the ids in a goods. */
export interface GoodsNames {
  units: Named[]
  categories: Named[]
  specs: Named[]
  levels: PriceLevel[]
  supplier: string
}

/** What doesn't arrive leaves its texts out, not the goods. */
async function orNone<T>(tag: string, asked: Promise<T[] | undefined>): Promise<T[]> {
  // The request is already running when it is passed in; awaiting it inside the `try` is what
  // catches its failure. Without this, one rejected list would reject the whole `Promise.all`.
  try {
    return (await asked) ?? []
  } catch (error) {
    console.warn(`[goods detail ${tag}]`, error)
    return []
  }
}

export async function loadGoodsNames({ supplierId, specs = [] }: Goods): Promise<GoodsNames> {
  const [units, categories, known, levels, supplier] = await Promise.all([
    orNone('unit', fetchAllPages(fetchGoodsUnitList, {})),
    orNone(
      'cate',
      fetchGoodsCategoryList().then((reply) => flattenCategoryTree(reply?.list)),
    ),
    orNone(
      'spec',
      // Most goods have none: nobody waits for their names then.
      specs.length ? fetchGoodsSpecList().then((reply) => reply?.list) : Promise.resolve([]),
    ),
    orNone(
      'level',
      fetchPriceLevels(1, 100).then((reply) => reply?.list),
    ),
    fetchSupplierName(supplierId),
  ])
  // Only levels with status 1 are shown, so a price kept for another level doesn't appear.
  const shown = sortPriceLevels(levels.filter(({ status }) => status === 1))
  return { units, categories, specs: known, levels: shown, supplier }
}

/** What the page says of a goods. */
export function describeGoods(goods: Goods, names: GoodsNames) {
  const { skus = [], specs = [] } = goods
  // Without a name for the unit, `per` is empty too, and prices stand without the slash.
  const unit = nameOf(names.units, goods.unitId)
  const per = unit && ` / ${unit}`
  // The first SKU speaks for all.
  const price = skus[0]?.prices?.[0]
  // One row for each SKU and warehouse: two SKUs in the same three warehouses give six. The places
  // below are therefore counted by distinct warehouse id, which gives three.
  const rows = skus.flatMap(({ stockRows = [] }) => stockRows)
  // Stock is summed as numbers and formatted once at the end; a row without stock counts as 0.
  const total = formatQtyText(rows.reduce((sum, { stock = 0 }) => sum + stock, 0))
  const isMulti = goods.enableMultiSpec === 1
  const warned = rows.filter((row) =>
    [row.minStock, row.safetyStock, row.maxStock].some((level) => level > 0),
  )
  // The switch alone isn't enough: some row must also have a level above zero.
  const isWarned = goods.enableStockWarning === 1 && warned.length > 0
  const hasLife = goods.enableShelfLife === 1

  // `describeRates` works on the form's shape of a goods, hence the detour through `readGoods`. It
  // is skipped when several units are switched off, and the brackets around the rates then go as
  // well.
  const rates = goods.enableMultiUnit === 1 ? describeRates(readGoods(goods), names.units) : ''
  // A sale or purchase unit of 0, or none, falls back to the basic unit.
  const usual: Facts = [
    ['销售单位', nameOf(names.units, goods.saleUnitId || goods.unitId)],
    ['进货单位', nameOf(names.units, goods.purchaseUnitId || goods.unitId)],
  ]
  // A goods without SKUs has no `price`: its codes become dashes and its purchase price reads as
  // zero. The expiry warning needs both the shelf life switch and a number of days above zero.
  const facts: Facts = [
    ['条形码', price?.barcode || '-'],
    ['编码', price?.code || '-'],
    ['分类', nameOf(names.categories, goods.categoryId) || '-'],
    ['供应商', names.supplier || '--'],
    ['单位', unit ? `${unit}${rates && ` （${rates}）`}` : '--'],
    ...(goods.enableMultiUnit === 1 ? usual : []),
    ['进货价', `¥ ${formatMoneyText(price?.purchasePrice ?? 0)}${per}`],
    ['库存预警', isWarned ? `已设置 ${warned.length} 个仓库` : '-'],
    ['保质期', hasLife ? `${goods.shelfLifeDays ?? 0} 天` : '-'],
    ['临期预警', hasLife && goods.expiryWarnDays > 0 ? `${goods.expiryWarnDays} 天` : '-'],
    ['备注', goods.remark?.trim() || '--'],
  ]
  // Tier prices are looked up by level id, and a missing one shows as zero. The unit follows the
  // stock total only for goods with variants. Specs whose names didn't arrive are dropped from the
  // text; if none is left, a general word stands in, while the count still comes from the SKUs.
  return {
    facts,
    levels: names.levels.map(({ id, name }) => ({
      name,
      price: formatMoneyText(price?.tierPrices?.[id] ?? 0),
    })),
    per,
    stock: {
      places: `${new Set(rows.map(({ warehouseId }) => warehouseId)).size}个仓库，共`,
      total: `${total}${isMulti ? unit : ''}`,
    },
    /** Of goods without variants it is only read. */
    spec: isMulti
      ? {
          text:
            specs
              .map(({ specId }) => nameOf(names.specs, specId))
              .filter(Boolean)
              .join(', ') || '多规格',
          count: `共${skus.length}种`,
        }
      : { text: goods.spec, count: '' },
  }
}
