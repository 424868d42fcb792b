import type { Books } from '../books/books'
import type { GoodsRecord } from '../books/catalogue'
import { Input } from '../frame/input'
import { saveGoods, savePackage } from '../trade/goods'
import type { Author } from '../trade/save'
import { ean13 } from './barcodes'

/**
 * Name, spec, category, units with their rates (the first is the main one), purchase, wholesale and retail
 * price, opening stock in the main warehouse, and what is special: b batches, l shelf life, n serials,
 * w warning levels, x disabled, 1 and 3 variant groups.
 */
type Row = [string, string, string, string, number, number, number, number, string?]

const rows: Row[] = [
  ['天然矿泉水', '550ml', '饮料', '瓶 箱:24', 0.9, 1.2, 2, 2400, 'lw'],
  ['茉莉花茶', '500ml', '饮料', '瓶 箱:15', 1.9, 2.5, 4, 900, 'l'],
  ['鲜榨橙汁', '1L', '饮料', '盒 箱:12', 7.2, 9.5, 13.8, 260, 'bl'],
  ['经典可乐', '330ml', '饮料', '罐 提:6 箱:24', 1.6, 2.1, 3, 1800, 'w'],
  ['无糖苏打水', '400ml', '饮料', '瓶 箱:15', 2.1, 2.8, 4.5, 640],
  ['纯牛奶', '250ml', '乳品', '盒 提:12', 2.3, 2.9, 3.8, 960, 'bl'],
  ['原味酸奶', '200g', '乳品', '杯 箱:16', 2.8, 3.6, 5, 420, 'l'],
  ['苏打饼干', '400g', '零食', '包 箱:20', 6.1, 8, 11.9, 380, 'l'],
  ['海苔脆', '36g', '零食', '袋 箱:30', 3.4, 4.5, 6.8, 520],
  ['坚果礼盒', '750g', '零食', '盒 箱:6', 46, 58, 88, 120, 'b'],
  ['手切薯片', '', '零食', '袋 箱:24', 2.7, 3.6, 5.5, 300, '1'],
  ['手撕牛肉干', '108g', '零食', '袋 盒:10', 15.5, 19.8, 29.9, 210, 'bl'],
  ['散装话梅', '', '零食', '斤 两:0.1 箱:20', 12, 15.5, 22, 160],
  ['原木抽纸', '3层120抽', '日用百货', '包 提:10 箱:30', 2.2, 2.8, 3.9, 1500, 'w'],
  ['深层洁净洗衣液', '2kg', '日用百货', '桶 箱:6', 14.5, 18.5, 26.9, 180],
  ['纯棉毛巾', '', '日用百货', '条 包:10', 5.2, 7, 12, 120, '1'],
  ['加厚保鲜袋', '大号100只', '日用百货', '卷 箱:40', 3.1, 4.2, 6.9, 260],
  ['五号电池', '4粒装', '日用百货', '卷 盒:12', 5.6, 7.5, 11.9, 340],
  ['竹炭牙膏', '120g', '日用百货', '支 盒:12', 6.4, 8.6, 13.9, 150],
  ['A4复印纸', '70g 500张', '文具办公', '包 箱:5', 15.2, 18, 23, 420, 'w'],
  ['按动中性笔', '0.5mm 黑', '文具办公', '支 盒:12', 0.9, 1.3, 2.5, 1300],
  ['硬面笔记本', 'A5 120页', '文具办公', '本 包:5', 4.3, 5.8, 9.9, 260],
  ['双强力文件夹', 'A4', '文具办公', '个 箱:24', 3.6, 4.9, 8, 190],
  ['重型订书机', '可订60页', '文具办公', '个', 21, 27, 39.9, 46],
  ['纯棉圆领T恤', '', '服装', '件 包:10', 19, 26, 49, 40, '3'],
  ['无线鼠标', '静音版', '数码配件', '个', 38, 49, 69, 0, 'n'],
  ['蓝牙耳机', '入耳式', '数码配件', '个', 92, 118, 169, 0, 'n'],
  ['快充数据线', '1.2m', '数码配件', '条 盒:20', 6.5, 9.5, 19.9, 300],
  ['移动电源', '10000mAh', '数码配件', '个', 55, 72, 109, 0, 'n'],
  ['五年陈黄酒', '500ml', '酒水', '瓶 箱:6', 16, 21, 32, 220, 'b'],
  ['精酿啤酒', '500ml', '酒水', '罐 箱:12', 5.8, 7.6, 12, 560, 'l'],
  ['东北大米', '5kg', '粮油', '袋', 24, 28.5, 36.9, 230, 'lw'],
  ['压榨花生油', '5L', '粮油', '桶 箱:4', 78, 92, 119, 96, 'w'],
  ['手工挂面', '1kg', '粮油', '包 箱:12', 5.1, 6.6, 9.9, 330, 'l'],
  ['酿造酱油', '800ml', '粮油', '瓶 箱:12', 6.3, 8.2, 12.8, 280],
  ['限量马克杯', '350ml', '日用百货', '个', 12, 18, 35, 24],
  ['旧款台历', '2024', '文具办公', '本', 6, 8, 15, 30, 'x'],
  ['临时补差商品', '', '', '个', 0, 0, 1, 0],
]

const VARIANTS: Record<string, string[]> = {
  手切薯片: ['口味'],
  纯棉毛巾: ['颜色'],
  纯棉圆领T恤: ['颜色', '尺码', '款式'],
}
const MOST_VALUES = [3, 3, 2]

/** A plain picture of the goods: its first character on a soft ground. */
function drawPicture(books: Books, name: string, index: number) {
  const hue = (index * 47) % 360
  const letter = [...name].find((character) => /[\u4e00-\u9fff]/.test(character)) ?? '货'
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 120"><rect width="120" height="120" fill="hsl(${hue} 62% 92%)"/><text x="60" y="79" font-size="54" text-anchor="middle" font-family="sans-serif" fill="hsl(${hue} 45% 42%)">${letter}</text></svg>`
  const path = `/upload/goods-${books.tenantId}-${index}.svg`
  books.world.uploads.set(path, { type: 'image/svg+xml', bytes: new TextEncoder().encode(svg) })
  return path
}

/** All combinations of one value of each group. */
const combine = (groups: number[][]): number[][] =>
  groups.reduce<number[][]>(
    (all, values) => all.flatMap((before) => values.map((id) => [...before, id])),
    [[]],
  )

export interface GoodsPlaces {
  main: number
  cold: number
  store: number
}

export function addGoods(books: Books, places: GoodsPlaces, author: Author): GoodsRecord[] {
  const { days } = books.world
  const daysAgo = (count: number) => days.start(author.now, -count)
  const unitIds = new Map(books.units.all().map(({ id, name }) => [name, id]))
  const categories = new Map(books.goodsCategories.all().map(({ id, name }) => [name, id]))
  const [wholesale, retail, member] = books.priceLevels.all().map(({ id }) => id)
  const suppliers = books.suppliers.all().filter(({ source }) => !source)

  return rows.map(([name, spec, category, unitText, cost, bulk, single, stock, marks = ''], index) => {
    const units = unitText.split(' ').map((text) => {
      const [unit = '', rate = '1'] = text.split(':')
      return { unitId: unitIds.get(unit) ?? 0, rate: Number(rate) }
    })
    const groups = (VARIANTS[name] ?? []).map((title, place) => {
      const group = books.specGroups.all().find((entry) => entry.name === title)
      const valueIds = (group?.values ?? []).slice(0, MOST_VALUES[place]).map(({ id }) => id)
      return { specId: group?.id ?? 0, valueIds, hasImage: place === 0 ? 1 : 0 }
    })
    const image = drawPicture(books, name, index)
    const shelfDays = marks.includes('l') ? [180, 30, 365][index % 3] : 0
    const code = `SP${String(index + 1001)}`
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
    const batch = (no: string, age: number, qty: number) => ({
      warehouseId: places.main,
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
          ]
        : []
    const body = {
      name,
      spec: groups.length ? '' : spec,
      status: marks.includes('x') ? 0 : 1,
      categoryId: categories.get(category) ?? 0,
      supplierId: suppliers[index % suppliers.length]?.id ?? 0,
      image,
      brand: ['清泉', '麦香坊', '晨光岛', '乐居', '自有品牌'][index % 5],
      unitId: units[0]?.unitId,
      enableMultiUnit: units.length > 1 ? 1 : 0,
      unitLinks: units,
      enableMultiSpec: groups.length ? 1 : 0,
      specs: groups.map((group) => ({
        ...group,
        specImages: group.hasImage ? Object.fromEntries(group.valueIds.map((id) => [id, image])) : {},
      })),
      enableBatch: isBatch ? 1 : 0,
      enableShelfLife: shelfDays ? 1 : 0,
      shelfLifeDays: shelfDays,
      expiryWarnDays: index % 2 ? 15 : 0,
      enableSerial: marks.includes('n') ? 1 : 0,
      enableStockWarning: marks.includes('w') ? 1 : 0,
      attrs: [{ attrId: 0, attrName: '产地', attrValue: ['浙江', '江苏', '广东'][index % 3] }],
      skus,
      batchData: batches,
      snDrafts: [],
    }
    return saveGoods(books, new Input(body), daysAgo(120 - index))
  })
}

/** Bundles sold as one item; the last is short of a component. */
export function addPackages(books: Books, goods: GoodsRecord[]) {
  const find = (name: string) => goods.find((entry) => entry.name === name)
  const [wholesale, retail] = books.priceLevels.all().map(({ id }) => id)
  const unitId = books.units.all().find(({ name }) => name === '套')?.id ?? 0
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
    const items = parts.map(([part, quantity]) => {
      const entry = find(part)
      return { goodsId: entry?.id, goodsSpec: entry?.skus[0]?.skuKey, unitId: entry?.unitId, quantity }
    })
    const tierPrices = { [wholesale ?? 0]: price * 0.9, [retail ?? 0]: price }
    const image = drawPicture(books, name, 900 + index)
    const body = { name, barcode: ean13(690_000_000_000 + index), image, unitId, tierPrices, items }
    return savePackage(books, new Input(body))
  })
}
