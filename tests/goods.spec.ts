import { expect, OWNER, test } from './fixtures'

test('the first goods: name, unit, price, save', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('酸梅汤')
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '瓶', exact: true }).click()
  await top.getByLabel('零售价').fill('3.5')
  // The reply is lost: the program finds the goods instead of adding it twice.
  phone.service.faults.add('/mgr/add', { loseReply: true }, 1)
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  await phone.expectPage('pages/goods/list')
  const made = phone.service.books.goods.all().filter(({ name }) => name === '酸梅汤')
  expect(made).toHaveLength(1)
})

test('goods that did not arrive cannot be saved over', async ({ phone }) => {
  const { top } = phone
  const goods = structuredClone(phone.service.books.goods.all().find(({ name }) => name === '经典可乐')!)
  const { attrs, image } = goods
  phone.service.faults.add('/goods/attribute/list', { status: 500 }, 9)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${goods.id}`)
  await expect(top.getByText('加载失败，暂时不能编辑')).toBeVisible()
  phone.service.faults.clear()
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.getByLabel('商品名称')).toHaveValue('经典可乐')
  await top.getByLabel('商品名称').fill('可乐')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
  expect(phone.service.books.goods.get(goods.id)).toMatchObject({ name: '可乐', attrs, image })
})
