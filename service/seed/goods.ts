/*
 * Turns compact goods rows into full bodies for `saveGoods`, with units, variants, prices, opening
 * stock, batches and pictures, and builds bundles from the resulting records for `savePackage`.
 * Most variety comes from a row's index and its marks, not from chance, so the same rows give the
 * same goods. Units, categories, price levels, suppliers, spec groups and attributes are read from
 * the books and must be there first. Pictures are drawn into `world.uploads`, and the goods keep
 * only their paths. `addPackages` needs the records from `addGoods`, as it finds components by
 * name.
 */
import type { Books } from '../books/books'
import type { GoodsRecord } from '../books/catalogue'
import { Input } from '../frame/input'
import { saveGoods, savePackage } from '../trade/goods'
import type { Author } from '../trade/save'
import { ean13 } from './barcodes'
import type { GoodsRow } from './goods-rows'
import { draw, type Drawing } from './pictures/draw'
import { goodsPictures, variantPictures } from './pictures/goods'

/**
 * Spec groups by goods name. The order counts: the first title is the one that carries pictures,
 * and the place selects the limit in `MOST_VALUES`.
 */
const VARIANTS: Record<string, string[]> = {
  手切薯片: ['口味'],
  纯棉毛巾: ['颜色'],
  纯棉圆领T恤: ['颜色', '尺码', '款式'],
}
/**
 * Keeps the number of variants down: the T-shirt gets at most 3 × 3 × 2 = 18.
 */
const MOST_VALUES = [3, 3, 2]

/** Keeps a drawing where clients fetch pictures; the same one is kept once. */
function keepPicture({ world }: Books, key: string, ...drawings: Drawing[]) {
  const path = `/upload/goods/${key}.svg`
  // Only the path is compared, so a key must stand for one drawing; a second drawing under a used
  // key would be dropped and the first one shown.
  if (!world.uploads.has(path)) {
    world.uploads.set(path, { type: 'image/svg+xml', bytes: new TextEncoder().encode(draw(...drawings)) })
  }
  return path
}

/** The goods' picture; a few have a second one, of a handful of them. */
function picturesOf(books: Books, name: string, index: number) {
  // The first key contained in the name wins, so key order matters: 天然矿泉水 also contains 泉水 but
  // meets its own longer key first. With no match the place is -1, the lookup finds nothing and
  // the goods get no picture.
  const place = pictureNames.findIndex((key) => name.includes(key))
  const drawing = goodsPictures[pictureNames[place] ?? '']
  if (!drawing) return ''
  // The key is the place in the picture list, so goods that match the same entry share one upload.
  const own = keepPicture(books, String(place), drawing)
  // Indexes 0, 7, 14 and so on get two paths in one string, joined by a comma.
  return index % 7 ? own : `${own},${keepPicture(books, `${place}-more`, drawing, drawing, drawing)}`
}

const pictureNames = Object.keys(goodsPictures)

/** All combinations of one value of each group. */
const combine = (groups: number[][]): number[][] =>
  groups.reduce<number[][]>(
    (all, values) => all.flatMap((before) => values.map((id) => [...before, id])),
    [[]],
  )

/**
 * Warehouse ids. `addGoods` puts opening stock into `main` and `store` only; `cold` starts without
 * any.
 */
export interface GoodsPlaces {
  main: number
  cold: number
  store: number
}

/** Puts goods into the catalogue; `first` is the place of the first row among all goods. */
export function addGoods(
  books: Books,
  places: GoodsPlaces,
  author: Author,
  rows: GoodsRow[],
  first = 0,
): GoodsRecord[] {
  const { days } = books.world
  const daysAgo = (count: number) => days.start(author.now, -count)
  const unitIds = new Map(books.units.all().map(({ id, name }) => [name, id]))
  const categories = new Map(books.goodsCategories.all().map(({ id, name }) => [name, id]))
  // Levels are taken by position, so the table must list wholesale, retail and member in that
  // order, or prices land on the wrong level.
  const [wholesale, retail, member] = books.priceLevels.all().map(({ id }) => id)
  const suppliers = books.suppliers.all().filter(({ source }) => !source)

  // Letters in `marks` switch features on: `l` shelf life, `b` batches, `n` serial numbers, `w`
  // stock warning, and `x` gives status 0. They combine freely, since each is tested on its own.
  return rows.map(([name, spec, category, unitText, cost, bulk, single, stock, marks = ''], place) => {
    // Codes, barcodes and variant picture keys are built from this number, so calls for different
    // row lists need ranges that do not overlap.
    const index = first + place
    // Units are parted by spaces, with an optional rate after a colon: `a b:12` gives a at rate 1
    // and b at 12. The first is the base unit. An unknown name gets id 0.
    const units = unitText.split(' ').map((text) => {
      const [unit = '', rate = '1'] = text.split(':')
      return { unitId: unitIds.get(unit) ?? 0, rate: Number(rate) }
    })
    const groups = (VARIANTS[name] ?? []).map((title, place) => {
      const group = books.specGroups.all().find((entry) => entry.name === title)
      // Cutting the values here limits the combinations made for `skus` below.
      const valueIds = (group?.values ?? []).slice(0, MOST_VALUES[place]).map(({ id }) => id)
      // Only the first group has pictures, so a shirt's look follows its colour and not its size.
      const pictures = (place === 0 && variantPictures[name]) || {}
      // Goes through all values of the group, including those cut from `valueIds`; a value without
      // a drawing gets no entry.
      const specImages = Object.fromEntries(
        (group?.values ?? []).flatMap((value) => {
          const drawing = pictures[value.name]
          return drawing ? [[value.id, keepPicture(books, `${index}-${value.id}`, drawing)]] : []
        }),
      )
      return { specId: group?.id ?? 0, valueIds, hasImage: place === 0 ? 1 : 0, specImages }
    })
    const image = picturesOf(books, name, index)
    // 0 stands for no shelf life and is tested as such for production dates and batches below.
    const shelfDays = marks.includes('l') ? [180, 30, 365][index % 3] : 0
    const code = `SP${String(index + 1001)}`
    // Without groups `combine` yields one empty combination, so plain goods still get exactly one
    // SKU. Purchase and tier prices are per base unit and multiplied by the unit's rate. Only the
    // first two units get a barcode: index 2, variant 1, unit 0 gives 694100002010 before `ean13`.
    // The variant has two digits there, so up to 100 variants stay clear of the next goods.
    const skus = combine(groups.map(({ valueIds }) => valueIds)).map((specValueIds, variant) => ({
      specValueIds,
      prices: units.map(({ unitId, rate }, place) => ({
        unitId,
        purchasePrice: cost * rate,
        code: groups.length ? `${code}-${variant + 1}` : code,
        barcode: place < 2 ? ean13(694_100_000_000 + index * 1000 + variant * 10 + place) : '',
        tierPrices: {
          [wholesale ?? 0]: bulk * rate,
          [retail ?? 0]: single * rate,
          [member ?? 0]: single * 0.95 * rate,
        },
      })),
      stockRows: [
        {
          warehouseId: places.main,
          stock,
          cost,
          minStock: marks.includes('w') ? 20 : 0,
          safetyStock: marks.includes('w') ? [3000, 60, 1200][index % 3] : 0,
          maxStock: marks.includes('w') ? [6000, 200, 1300][index % 3] : 0,
        },
        {
          warehouseId: places.store,
          stock: Math.round(stock / 10),
          cost,
          minStock: 0,
          safetyStock: marks.includes('w') ? Math.round(stock / 8) : 0,
          maxStock: 0,
        },
      ],
    }))
    const isBatch = marks.includes('b')
    // With a shelf life of 180 days, the batches made from this are 192, 175 and 10 days old: 12
    // days over, 5 days left and fresh. A stock of 100 splits into 5, 15 and 80; the third takes
    // the remainder, so rounding cannot change the total. The store's batch holds the same tenth
    // as its stock row.
    const batch = (no: string, age: number, qty: number, warehouseId = places.main) => ({
      warehouseId,
      skuKey: '',
      batchNo: isBatch ? no : '',
      productionDate: shelfDays ? daysAgo(age) : 0,
      qty,
    })
    // One batch has run out, one does soon, one is far from it.
    const batches =
      isBatch || shelfDays
        ? [
            batch(`P${index + 10}01`, (shelfDays || 60) + 12, Math.round(stock * 0.05)),
            batch(`P${index + 10}02`, (shelfDays || 40) - 5, Math.round(stock * 0.15)),
            batch(`P${index + 10}03`, 10, stock - Math.round(stock * 0.05) - Math.round(stock * 0.15)),
            batch(`P${index + 10}03`, 10, Math.round(stock / 10), places.store),
          ]
        : []
    // Keyed by attribute name, so `attrs` can drop attributes without a value here; the brand is
    // read from the same entry and cannot differ.
    const values: Record<string, string | undefined> = {
      品牌: ['清泉', '麦香坊', '晨光岛', '乐居', '自有品牌'][index % 5],
      产地: ['浙江', '江苏', '广东'][index % 3],
    }
    // The row's `spec` text is left out when there are variants, since those describe the goods
    // then. A category or supplier that is not found becomes 0, even if there are no suppliers at
    // all.
    const body = {
      name,
      spec: groups.length ? '' : spec,
      status: marks.includes('x') ? 0 : 1,
      categoryId: categories.get(category) ?? 0,
      supplierId: suppliers[index % suppliers.length]?.id ?? 0,
      image,
      brand: values.品牌,
      unitId: units[0]?.unitId,
      enableMultiUnit: units.length > 1 ? 1 : 0,
      unitLinks: units,
      enableMultiSpec: groups.length ? 1 : 0,
      specs: groups,
      enableBatch: isBatch ? 1 : 0,
      enableShelfLife: shelfDays ? 1 : 0,
      shelfLifeDays: shelfDays,
      expiryWarnDays: index % 2 ? 15 : 0,
      enableSerial: marks.includes('n') ? 1 : 0,
      enableStockWarning: marks.includes('w') ? 1 : 0,
      attrs: books.attributes
        .all()
        .filter(({ name }) => values[name])
        .map(({ id, name }) => ({ attrId: id, attrName: name, attrValue: values[name] })),
      skus,
      batchData: batches,
      snDrafts: [],
    }
    // Goods appear one a day: index 0 is 120 days old, index 100 is 20, and from 120 on they date
    // from today.
    return saveGoods(books, new Input(body), daysAgo(Math.max(120 - index, 0)))
  })
}

/** Bundles sold as one item; the last is short of a component. */
export function addPackages(books: Books, goods: GoodsRecord[]) {
  const find = (name: string) => goods.find((entry) => entry.name === name)
  const [wholesale, retail] = books.priceLevels.all().map(({ id }) => id)
  const unitId = books.units.all().find(({ name }) => name === '套')?.id ?? 0
  // Name, retail price, then component names with quantities, which may be fractions such as 0.25.
  const bundles: [string, number, [string, number][]][] = [
    [
      '早餐能量套餐',
      9.9,
      [
        ['纯牛奶', 1],
        ['苏打饼干', 1],
      ],
    ],
    [
      '办公入门套装',
      39,
      [
        ['A4复印纸', 1],
        ['按动中性笔', 5],
        ['硬面笔记本', 1],
      ],
    ],
    [
      '观影零食桶',
      19.9,
      [
        ['经典可乐', 2],
        ['海苔脆', 2],
      ],
    ],
    [
      '下午茶拼盘',
      26.8,
      [
        ['茉莉花茶', 2],
        ['苏打饼干', 1],
        ['散装话梅', 0.5],
      ],
    ],
    [
      '家庭洗护组合',
      45.9,
      [
        ['深层洁净洗衣液', 1],
        ['竹炭牙膏', 2],
      ],
    ],
    [
      '开学文具包',
      29.9,
      [
        ['硬面笔记本', 2],
        ['按动中性笔', 4],
        ['双强力文件夹', 1],
      ],
    ],
    [
      '厨房三件套',
      169,
      [
        ['压榨花生油', 1],
        ['酿造酱油', 2],
        ['手工挂面', 3],
      ],
    ],
    [
      '看球啤酒套餐',
      39.9,
      [
        ['精酿啤酒', 2],
        ['手撕牛肉干', 1],
      ],
    ],
    ['会议饮水箱', 36, [['天然矿泉水', 20]]],
    [
      '员工福利礼包',
      139,
      [
        ['坚果礼盒', 1],
        ['东北大米', 1],
        ['压榨花生油', 0.25],
      ],
    ],
    [
      '宿舍续航套装',
      119,
      [
        ['快充数据线', 1],
        ['五号电池', 1],
        ['鲜榨橙汁', 6],
      ],
    ],
    [
      '宝妈营养组合',
      49.9,
      [
        ['纯牛奶', 12],
        ['原味酸奶', 2],
      ],
    ],
    [
      '露营轻食袋',
      58,
      [
        ['无糖苏打水', 4],
        ['海苔脆', 3],
        ['手撕牛肉干', 1],
      ],
    ],
    [
      '办公室纸品月包',
      79,
      [
        ['原木抽纸', 10],
        ['A4复印纸', 2],
      ],
    ],
    [
      '长辈问候礼',
      99,
      [
        ['五年陈黄酒', 2],
        ['散装话梅', 1],
      ],
    ],
    [
      '搬家清洁包',
      39.9,
      [
        ['加厚保鲜袋', 2],
        ['深层洁净洗衣液', 1],
      ],
    ],
    [
      '新年福袋',
      128,
      [
        ['坚果礼盒', 1],
        ['限量马克杯', 2],
      ],
    ],
  ]
  return bundles.map(([name, price, parts], index) => {
    // Quantities count in the component's base unit, and its first SKU is taken. A component that
    // is not found leaves its ids undefined.
    const items = parts.map(([part, quantity]) => {
      const entry = find(part)
      return { goodsId: entry?.id, goodsSpec: entry?.skus[0]?.skuKey, unitId: entry?.unitId, quantity }
    })
    // Wholesale is a tenth below retail: 39 becomes 35.1.
    const tierPrices = { [wholesale ?? 0]: price * 0.9, [retail ?? 0]: price }
    // Components without a drawing are skipped, and `draw` shows no more than the first three that
    // remain.
    const drawings = parts.flatMap(([part]) => goodsPictures[part] ?? [])
    const image = keepPicture(books, `package-${index}`, ...drawings)
    // The 690 start keeps bundle barcodes apart from the goods' own, which start with 694.
    const body = { name, barcode: ean13(690_000_000_000 + index), image, unitId, tierPrices, items }
    return savePackage(books, new Input(body))
  })
}
