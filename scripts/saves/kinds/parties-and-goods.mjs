/*
 * Describes the saves of customers, suppliers, goods and packages as entries that `play` can run.
 * An entry tells how to reach the form, what to fill in and how to find the result: `fill` writes
 * the mark into a field, and `count` looks for that mark in the books before and after the tap.
 * Entries with `edited` or `copied` open the form on an existing record, the others start from a
 * list and its `tap`. Shared parts are spread in first, so what an entry states after them wins.
 */
import { changedElsewhere, countIn, note, pickGoods } from './filling.mjs'

/** Recognised by another field than the remark. */
const markedBy = (table, label, key) => ({
  fill: ({ top }, mark) => top.getByLabel(label, { exact: true }).fill(mark),
  typed: ({ top }) => top.getByLabel(label, { exact: true }).inputValue({ timeout: 500 }),
  count: countIn(table, key),
  twin: (values, mark) => ({ ...values, [key]: mark }),
})

/**
 * Gives two entries that differ in how they start: `customer` becomes 'customer' and 'customer
 * edited', both on `pages/customer/form`.
 */
function party(table, folder, path, list, label) {
  const contact = { ...markedBy(table, '联系人', 'contact'), form: `pages/${folder}/form` }
  return {
    [folder]: {
      ...contact,
      url: list,
      tap: '新增',
      call: `${path}/add`,
      hasNeighbour: true,
      async fill(phone, mark) {
        await phone.top.getByLabel(label).fill(`${mark}的店`)
        // This `fill` replaces the one spread in from `contact`, so it has to call it, or the mark
        // would be missing from the field that is counted.
        await contact.fill(phone, mark)
      },
    },
    [`${folder} edited`]: {
      ...contact,
      call: `${path}/edit`,
      edited: (books) => books[table].all().find(({ source, status }) => source !== 1 && status),
      elsewhere: changedElsewhere(table, 'mobile', '13311112222'),
    },
  }
}

const spec = { ...markedBy('goods', '规格', 'spec'), form: 'pages/goods/form' }
const pack = { ...note, form: 'pages/package/form', count: countIn('packages'), call: '/package/add' }

const monthly = (books) => books.packages.all().find(({ name }) => name === '办公室纸品月包')

export const partiesAndGoods = {
  ...party('customers', 'customer', '/customer/mgr', 'pages/customer/mgr', '客户名称'),
  ...party('suppliers', 'supplier', '/supplier', 'pages/supplier/list', '供应商名称'),
  goods: {
    ...spec,
    url: 'pages/goods/list',
    tap: '新增',
    call: '/goods/mgr/add',
    async fill(phone, mark) {
      await phone.top.getByLabel('商品名称').fill('火腿肠')
      await spec.fill(phone, mark)
      await phone.top.getByRole('button', { name: '单位' }).click()
      // The choices are looked up in the whole page, not within the top frame as the fields are.
      await phone.page.getByRole('button', { name: '瓶', exact: true }).click()
    },
  },
  'goods edited': {
    ...spec,
    call: '/goods/mgr/edit',
    edited: (books) => books.goods.all().find(({ name }) => name === '经典可乐'),
    elsewhere: changedElsewhere('goods', 'purchasePrice', 7.77, ({ skus }) => skus[0].prices[0]),
  },
  package: {
    ...pack,
    url: 'pages/package/list',
    tap: '套餐',
    async fill(phone, mark) {
      await phone.top.getByLabel('套餐名称').fill('搬家礼包')
      await phone.top.getByRole('button', { name: '单位' }).click()
      await phone.page.getByRole('option', { name: '套', exact: true }).click()
      await pickGoods(phone, ['加厚保鲜袋'])
      await note.fill(phone, mark)
    },
  },
  'package copied': {
    ...pack,
    copied: monthly,
  },
  'package edited': {
    ...pack,
    call: '/package/edit',
    edited: monthly,
    elsewhere: changedElsewhere('packages', 'barcode', '6901234567892'),
  },
}
