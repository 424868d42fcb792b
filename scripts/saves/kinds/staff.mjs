/*
 * Describes how stores, warehouses and staff are saved, where the form is a sheet on top of its
 * list. `form` and `url` therefore name the same page, and `fill` opens the sheet itself instead
 * of relying on a `tap`. `place` builds an add and an edit entry for each kind of place, while
 * staff has an entry of its own because it is counted by `realName`. In each of these entries the
 * mark ends up in the field that `twin` also sets.
 */
import { changedElsewhere, countIn } from './filling.mjs'

/** Stores and warehouses: a list with a form in a sheet. */
const place = (name, table, list, key, choose = () => {}) => {
  // Matches the title by its beginning, so one locator serves both the adding and the editing
  // sheet.
  const button = (phone) =>
    phone.top.getByRole('dialog', { name: /^(新增|编辑)/ }).getByRole('button', { name: /^保存/ })
  const base = { form: list, url: list, button, count: countIn(table) }
  return {
    [name]: {
      ...base,
      isOnce: true,
      call: `/${name}/add`,
      twin: (values, mark) => ({ ...values, name: '别处', remark: mark }),
      async fill(phone, mark) {
        await phone.top.getByRole('button', { name: '新增', exact: true }).click()
        await phone.top.getByRole('dialog', { name: /^新增/ }).getByPlaceholder(/名称/).fill('新开的')
        await phone.top.getByPlaceholder('备注').fill(mark)
        await choose(phone)
      },
    },
    [`${name} edited`]: {
      ...base,
      isOnce: true,
      call: `/${name}/edit`,
      // These entries have no `edited`, so `prepareShop` leaves no id in the subject. The first
      // record is handed over instead, and it has to be the one that `fill` opens.
      elsewhere({ books }) {
        const first = books[table].all()[0]
        return changedElsewhere(table, key, '13311112222')({ books }, first)
      },
      async fill(phone, mark) {
        const first = phone.books[table].all()[0].name
        await phone.top.getByText(first, { exact: true }).first().click()
        await phone.top.getByPlaceholder('备注').fill(mark)
      },
    },
  }
}

async function chooseStore({ top }) {
  await top.getByRole('button', { name: '关联门店' }).click()
  const picker = top.getByRole('dialog', { name: '选择关联门店' })
  await picker.getByRole('checkbox').last().click()
  await picker.getByRole('button', { name: '确定' }).click()
}

export const staff = {
  staff: {
    isOnce: true,
    form: 'pages/mine/staff-list',
    url: 'pages/mine/staff-list',
    call: '/staff/add',
    count: (books, mark) => books.accounts.filter(({ realName }) => realName === mark).length,
    // The number differs from the one typed in `fill` (…124 against …123), so the two share the
    // name but not the mobile.
    twin: (values, mark) => ({ ...values, realName: mark, mobile: '15800138124' }),
    button: ({ top }) => top.getByRole('dialog', { name: '新增员工' }).getByRole('button', { name: '保存' }),
    async fill({ top }, mark) {
      await top.getByRole('button', { name: '新增', exact: true }).click()
      const sheet = top.getByRole('dialog', { name: '新增员工' })
      await sheet.getByLabel('手机号').fill('15800138123')
      await sheet.getByPlaceholder('真实姓名').fill(mark)
      await sheet.getByPlaceholder('新增必填').fill('abc12345')
    },
  },
  ...place('store', 'stores', 'pages/mine/store-list', 'phone'),
  ...place('warehouse', 'warehouses', 'pages/mine/warehouse-list', 'mobile', chooseStore),
}
