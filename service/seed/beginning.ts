/*
 * Fills empty books with what a tenant starts from: a store with its warehouse and cash account,
 * price levels, walk-in parties, templates, units, specifications, categories, roles and types of
 * income and expense. beginBooks writes them in an order in which whatever is referred to already
 * exists, and returns the store. The smaller helpers and the blank party are exported for use
 * elsewhere.
 */
import type { Books } from '../books/books'
import type { PartyKind, PartyRecord } from '../books/parties'
import type { StoreRecord } from '../books/shop'
import { addTemplates } from './printing'

/** Every store keeps stock of its own. */
export function addStoreWarehouse(books: Books, store: StoreRecord) {
  // The store's id is written twice, as the owner and as the sole entry in the list of stores, so
  // the store must have been put before.
  return books.warehouses.put({
    id: books.nextId(),
    name: store.name,
    status: 1,
    warehouseType: 2,
    storeId: store.id,
    storeIds: [store.id],
    contact: '',
    mobile: '',
    remark: '',
  })
}

/** What is paid there needs an account from the first sale on. */
export const addStoreCash = (books: Books, storeId: number, opening = 0) =>
  books.wallets.put({
    id: books.nextId(),
    name: '现金',
    bankName: '',
    bankCard: '',
    opening,
    storeId,
    remark: '',
  })

/**
 * Id and name are left out of the type, so whoever spreads this must supply both. The discount is
 * a percentage: 100 means the full price.
 */
export const emptyParty: Omit<PartyRecord, 'id' | 'name'> = {
  contact: '',
  mobile: '',
  email: '',
  province: '',
  city: '',
  district: '',
  address: '',
  taxNo: '',
  fax: '',
  bankName: '',
  bankAccount: '',
  birthday: '',
  wechat: '',
  qq: '',
  remark: '',
  categoryId: 0,
  priceLevelId: 0,
  discount: 100,
  salesmanIds: [],
  source: 0,
  status: 1,
  initialDebt: 0,
  initialPoints: 0,
  addressList: [],
}

const walkIns: Record<PartyKind, string> = { customer: '零散客户', supplier: '零散供应商' }

export function addCategories(
  books: Books,
  table: Books['goodsCategories'],
  names: Record<string, string[]>,
) {
  // Two levels and no more: a parent has parentId 0, and its children take the id that put has
  // just returned. An empty list makes a parent alone.
  for (const [name, children] of Object.entries(names)) {
    const parent = table.put({ id: books.nextId(), name, parentId: 0, status: 1 })
    for (const child of children)
      table.put({ id: books.nextId(), name: child, parentId: parent.id, status: 1 })
  }
}

const UNITS = '个 件 箱 包 瓶 盒 袋 支 台 套 斤 公斤 两 条 本 卷 提 桶 罐 双 杯 副'.split(' ')

/** What every tenant has from its first day and no call makes. */
export function beginBooks(books: Books) {
  const store = books.stores.put({
    id: books.nextId(),
    name: '总店',
    province: '',
    city: '',
    district: '',
    address: '',
    phone: '',
    remark: '',
    status: 1,
    storeType: 1,
  })
  addStoreWarehouse(books, store)
  addStoreCash(books, store.id)
  for (const [sort, name] of ['批发价', '零售价'].entries()) {
    books.priceLevels.put({ id: books.nextId(), name, sort, status: 1, source: 1 })
  }
  // Retail is found by its place, second in the table, so the two names above must keep their
  // order and the table must have been empty.
  const retail = books.priceLevels.all()[1]
  for (const kind of ['customer', 'supplier'] as const) {
    books[`${kind}s`].put({
      ...emptyParty,
      id: books.nextId(),
      name: walkIns[kind],
      source: 1,
      priceLevelId: kind === 'customer' ? (retail?.id ?? 0) : 0,
    })
  }
  addTemplates(books)
  for (const name of UNITS) books.units.put({ id: books.nextId(), name })
  const groups = { 颜色: '红色 蓝色 黑色 白色 粉色', 尺码: 'S M L XL XXL', 口味: '原味 香辣 海苔 番茄' }
  for (const [name, values] of Object.entries(groups)) {
    const id = books.nextId()
    books.specGroups.put({
      id,
      name,
      values: values.split(' ').map((value) => ({ id: books.nextId(), name: value })),
    })
  }
  const attributes: [string, number, string][] = [
    ['品牌', 1, '清泉,麦香坊,晨光岛,乐居,暖阳,自有品牌'],
    ['产地', 0, ''],
    ['材质', 1, '棉,涤纶,塑料,不锈钢'],
  ]
  // Values are one string parted by commas, and the place in the list becomes the sort.
  for (const [sort, [name, type, values]] of attributes.entries()) {
    books.attributes.put({ id: books.nextId(), name, type, values, sort, status: 1 })
  }
  addCategories(books, books.customerCategories, {
    零售客户: ['便利店', '超市'],
    批发客户: ['批发商'],
    企业客户: [],
  })
  addCategories(books, books.supplierCategories, { 厂家: [], 经销商: ['一级经销', '二级经销'] })
  // New staff begin with the first.
  books.roles.put({ id: books.nextId(), name: '店员', key: 'clerk', rights: [] })
  books.roles.put({
    id: books.nextId(),
    name: '店长',
    key: 'manager',
    rights: [
      'TenantStore',
      'TenantStoreEdit',
      'TenantWarehouse',
      'TenantStaff',
      'TenantStaffAdd',
      'TenantStaffEdit',
    ],
  })
  for (const name of ['废品收入', '租金收入']) {
    // The length is read before the row is put, so the first type sorts as 0 and the second as 1.
    books.incomeTypes.put({ id: books.nextId(), name, sort: books.incomeTypes.all().length })
  }
  for (const name of ['房租', '水电费', '工资', '运费']) {
    books.expenseTypes.put({ id: books.nextId(), name, sort: books.expenseTypes.all().length })
  }
  return store
}
