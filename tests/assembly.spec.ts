/*
 * Tests putting goods together and taking them apart, along with the recipes for both, from the
 * form to what the service has booked. The tests work through the pages and then read the
 * service's books directly, where new records stand last. Some change the books or settings
 * beforehand, or send an edit from another counter while a form is open. Much of the file concerns
 * questions and edits that must survive a late reply, a closed page or a reload.
 */
import { expect, OWNER, test, type Phone } from './fixtures'

/**
 * Asks the books anew at each call, so a result taken before a save can be compared with one taken
 * after it.
 */
const assemblies = (phone: Phone) => phone.service.books.assemblies.all()
const recipes = (phone: Phone) => phone.service.books.recipes.all()
/**
 * Looks inside the scrolling part of the page alone, and exact keeps out labels that merely
 * contain the word.
 */
const count = (phone: Phone) => phone.top.locator('.page-scroll').getByLabel('数量', { exact: true })
const saveButton = (phone: Phone) => phone.top.getByRole('button', { name: '保存', exact: true })

/** Adds one of what is found in the open picker. */
async function pickGoods(phone: Phone, name: string) {
  const picker = phone.page.locator('.goods-picker')
  await picker.getByPlaceholder(/名称/).fill(name)
  // A locator is looked up when it is used, so this card is sought at the tap, after the search
  // has taken effect.
  const card = picker.locator('.picker-card').filter({ hasText: name }).first()
  // Waits until the first card of the whole list fits the name, a sign that the results of the
  // search have replaced the earlier ones.
  await expect(picker.locator('.picker-card').first()).toContainText(name)
  await card.getByRole('button', { name: '增加' }).click()
  // The picker is still open and nothing is confirmed yet; the caller goes on with it or presses
  // 选好了.
  return picker
}

async function takeRecipe(phone: Phone, name: string) {
  // The button has one of two labels. The anchors keep 存为配方, which ends in the same word, from
  // matching.
  await phone.top.getByRole('button', { name: /从配方带入|^配方$/ }).click()
  await phone.page.locator('.recipe', { hasText: name }).last().click()
  // Waiting for the toast means that the recipe's parts are in the form before the caller changes
  // anything.
  await expect(phone.toast).toHaveText('已带入配方')
}

test('goods are put together by their recipe, with another part and a fee; the recipe can be replaced', async ({
  phone,
}) => {
  await phone.openAs(OWNER, 'pages/inventory/assembly')
  const before = assemblies(phone).length
  await phone.top.getByRole('button', { name: '组装', exact: true }).click()
  await phone.expectPage('pages/inventory/assembly-add')
  await expect(phone.top.getByRole('button', { name: '现金（总店）' })).toBeVisible()

  await takeRecipe(phone, '办公文具礼盒')
  await count(phone).fill('5')
  // Taking a second recipe replaces the goods but must keep the count of 5 that was typed before.
  await takeRecipe(phone, '零食大礼包')
  await expect(phone.top.locator('.whole-card')).toContainText('零食大礼包')
  await expect(count(phone)).toHaveValue('5')
  await phone.top.getByRole('button', { name: '选择商品' }).click()
  const picker = await pickGoods(phone, '抽纸')
  await picker.getByRole('button', { name: '选好了' }).click()
  // Three parts come from the recipe and the fourth is the one just picked.
  await expect(phone.top.locator('.part-line')).toHaveCount(4)

  // A fraction is cut off, not rounded: 2.9 becomes 2 once the next field is filled.
  await count(phone).fill('2.9')
  await expect(phone.toast).toContainText('只能填整数')
  await phone.top.getByLabel('组装费').fill('10')
  await expect(count(phone)).toHaveValue('2')
  await phone.top.getByRole('button', { name: '存为配方' }).click()
  const counts = phone.top.locator('.part-line .number-box')
  // Notes the counts as they stand before scaling, because the boxes themselves will change.
  const ofOne = await counts.evaluateAll((boxes) => boxes.map((box) => (box as HTMLInputElement).value))
  await phone.top.getByRole('button', { name: '子件', exact: true }).click()
  await saveButton(phone).click()
  // The dot in the pattern stands for one character of any kind between the count and the word
  // after it.
  const scaled = phone.page.getByRole('button', { name: /^子件按 2 .计算$/ })
  await expect(scaled).toBeVisible()
  // Back answers the question, and leaves the order open.
  await phone.back()
  await expect(scaled).toBeHidden()
  await phone.expectPage('pages/inventory/assembly-add')
  await saveButton(phone).click()
  // Accepting multiplies the three recipe parts by the count of 2, so a part of 3 becomes 6, while
  // the fourth keeps its number. The check goes by place, which relies on the added part standing
  // last.
  await scaled.click()
  // The part that was added by hand stays as it is.
  for (const [at, value] of ofOne.entries())
    await expect(counts.nth(at)).toHaveValue(String(Number(value) * (at < 3 ? 2 : 1)))
  // Scaling merely changes the form. Nothing is booked until the save that follows.
  expect(assemblies(phone)).toHaveLength(before)
  await saveButton(phone).click()

  await phone.expectPage('pages/inventory/assembly')
  // The order is already saved and its page closed when this question comes, so it has to appear
  // over the list.
  await expect(phone.page.getByText('该组合件已有配方，是否替换为新配方？')).toBeVisible()
  await phone.page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('配方已替换')

  expect(assemblies(phone)).toHaveLength(before + 1)
  const saved = assemblies(phone).at(-1)!
  expect(saved).toMatchObject({ kind: 'assembly', qty: 2, fee: 10 })
  const recipe = recipes(phone).find(({ skuId }) => skuId === saved.skuId)!
  // The recipe is stored for the 2 pieces of this order, with the order's own part counts, and is
  // not reduced to one piece.
  expect(recipe).toMatchObject({ qty: 2 })
  expect(recipe.items.map(({ skuId, qty }) => [skuId, qty])).toEqual(
    saved.items.map(({ skuId, qty }) => [skuId, qty]),
  )
  await expect(phone.top.locator('.order').first()).toContainText('零食大礼包')
})

for (const kind of ['assembly', 'disassembly']) {
  test(`who leaves before the reply, and closes the program over the question, still gets the recipe: ${kind}`, async ({
    phone,
  }) => {
    // With negative stock allowed, a lack of parts can't refuse the save and spoil what is tested
    // here.
    phone.service.books.settings.allowNegativeStock = 1
    // The save asks for them again.
    phone.service.faults.add('/warehouse/list', { status: 502 })
    await phone.openAs(OWNER, `pages/inventory/${kind}-add`)
    await expect(phone.toast).toHaveText('请求失败（502）')
    await takeRecipe(phone, '零食大礼包')
    await count(phone).fill('3')
    await phone.top.getByRole('button', { name: '存为配方' }).click()
    // The reply takes a second, long enough to leave the form while the save is still under way.
    phone.service.faults.add('assemble/add', { delay: 1000 })
    await saveButton(phone).click()
    // Declines the scaling, so the parts stay as they are although 3 pieces are made.
    await phone.page.getByRole('button', { name: '按现在的数量保存' }).click()
    await phone.back()
    await phone.expectPage('pages/index/index')
    const question = phone.page.getByText('该组合件已有配方，是否替换为新配方？')
    await expect(question).toBeVisible()
    // The reload wipes the page's memory, so the open question must have been kept somewhere that
    // outlasts it.
    await phone.page.reload()
    await expect(question).toBeVisible()
    await phone.page.getByRole('button', { name: '确定' }).click()
    await expect(phone.toast).toHaveText('配方已替换')
    const { skuId } = assemblies(phone).at(-1)!
    // The recipe has to carry the 3 from the order that was saved, which proves that the
    // replacement went through after the reload.
    expect(recipes(phone).find((recipe) => recipe.skuId === skuId)).toMatchObject({ qty: 3 })
  })
}

test('a page that closes under the question about a recipe does not answer it', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER)
  // Puts two tiles on the home page through its stored grid, so that both forms can be reached by
  // tapping. The reload below makes the page read it.
  await page.evaluate(() => {
    const tile = { rawName: '', icon: '', iconImg: '', color: '#fff', enabled: true }
    const grid = [
      { ...tile, name: '去组装', route: '/pages/inventory/assembly-add' },
      { ...tile, name: '记客户', route: '/pages/customer/form' },
    ]
    localStorage.setItem('kivo_home_func_cache', JSON.stringify(grid))
  })
  await page.reload()
  await top.getByRole('button', { name: '去组装' }).click()
  await takeRecipe(phone, '零食大礼包')
  await top.getByRole('button', { name: '存为配方' }).click()
  // The delay has to cover going back, filling in the customer and saving, so that the question
  // can meet the customer form as it closes.
  phone.service.faults.add('/assemble/add', { delay: 2500 })
  await saveButton(phone).click()
  await phone.back()
  await top.getByRole('button', { name: '记客户' }).click()
  await phone.expectPage('pages/customer/form')
  await top.getByRole('textbox').first().fill('转角咖啡')
  await saveButton(phone).click()

  const question = page.getByText('该组合件已有配方，是否替换为新配方？')
  await expect(question).toBeVisible()
  await phone.expectPage('pages/index/index')
  // Looks a second time once the home page is reached, since the closing of the form could have
  // taken the question with it.
  await expect(question).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('配方已替换')
})

test('what is chosen in the picker counts once it is confirmed; goods are no part of themselves', async ({
  phone,
}) => {
  await phone.openAs(OWNER, 'pages/inventory/bom-add')
  await phone.top.getByRole('button', { name: '选择商品' }).first().click()
  let picker = phone.page.locator('.goods-picker')
  // Confirming an empty choice is refused, and the picker stays open for what follows.
  await picker.getByRole('button', { name: '选好了' }).click()
  await expect(phone.toast).toHaveText('请先选择商品')
  await pickGoods(phone, '看球零食桶')
  // The helper added one and this tap adds another, hence the count of 2 in the form.
  await picker.getByRole('button', { name: '增加' }).first().click()
  await picker.getByRole('button', { name: '选好了' }).click()
  await expect(count(phone)).toHaveValue('2')

  await phone.top.getByRole('button', { name: '选择商品' }).click()
  picker = await pickGoods(phone, '看球零食桶')
  await picker.getByRole('button', { name: '选好了' }).click()
  // The goods being made are refused as their own part, so the form still has no parts, and the
  // save below fails for that reason.
  await expect(phone.toast).toHaveText('子件不能与组合件相同')
  await saveButton(phone).click()
  await expect(phone.toast).toHaveText('请至少添加一个子件')

  // Variants wait in the picker, and go with it when it is closed, which is asked first.
  for (const isConfirmed of [false, true]) {
    // The first round gives the choice up and must leave 0 parts; the second confirms it and must
    // leave 1.
    await phone.top.getByRole('button', { name: '选择商品' }).click()
    await picker.getByPlaceholder(/名称/).fill('T恤')
    await picker.getByRole('button', { name: '选规格' }).click()
    const sheet = phone.page.locator('.variants-sheet')
    // Takes the second variant in the sheet, whose confirmation puts it among the waiting goods
    // and not yet into the form.
    await sheet.getByRole('button', { name: '增加' }).nth(1).click()
    await sheet.getByRole('button', { name: '确定' }).click()
    await expect(phone.toast).toHaveText('已加入待选')
    if (isConfirmed) await picker.getByRole('button', { name: '选好了' }).click()
    else {
      // Going back asks first. Continuing keeps the one kind that was chosen, and only the second
      // time is it given up.
      await phone.back()
      await phone.page.getByRole('button', { name: '继续选择' }).click()
      await expect(picker).toContainText('1 种')
      await phone.back()
      await phone.page.getByRole('button', { name: '放弃', exact: true }).click()
    }
    await expect(phone.top.locator('.part-line')).toHaveCount(isConfirmed ? 1 : 0)
  }
  const made = recipes(phone).length
  await saveButton(phone).click()
  await phone.expectPage('pages/inventory/bom')
  expect(recipes(phone)).toHaveLength(made + 1)
  // The count of 2 dates from the first choice, and the single part from the confirmed round.
  expect(recipes(phone).at(-1)).toMatchObject({ qty: 2, items: [{ qty: 1 }] })
})

test('another store has its own warehouses and account; an edited order stays where it was booked', async ({
  phone,
}) => {
  await phone.openAs(OWNER, 'pages/inventory/disassembly-add')
  await takeRecipe(phone, '办公文具礼盒')
  await phone.top.getByRole('button', { name: '总店' }).first().click()
  await phone.page.getByRole('option', { name: '滨江店' }).click()
  // A change of store must reach the warehouses of the parts already in the form, and the account
  // as well.
  await expect(phone.top.locator('.part-line .warehouse-button').first()).toHaveText('滨江店')
  await expect(phone.top.getByRole('button', { name: /（滨江店）/ })).toBeVisible()
  await saveButton(phone).click()
  await expect(phone.toast).toContainText('库存不足')
  // The setting changes in the service while the form stays open, so the second save also shows
  // that the refused one left the form usable.
  phone.service.books.settings.allowNegativeStock = 1
  await saveButton(phone).click()
  await phone.expectPage('pages/inventory/disassembly')
  const { id, warehouseId, items } = assemblies(phone).at(-1)!
  // A set drops duplicates, so a size of 1 means that the goods and all their parts were booked in
  // the same warehouse.
  expect(new Set([warehouseId, ...items.map((item) => item.warehouseId)]).size).toBe(1)

  const old = assemblies(phone).find(({ kind, status, isVoid }) => kind === 'assembly' && status && !isVoid)!
  // Copies the values out before the edit. The ids of the lines are included, so lines that were
  // deleted and made anew would be noticed.
  const before = [old, ...old.items].map((one) => [one.id, one.skuId, one.warehouseId])
  await phone.openWith(`pages/inventory/assembly-add?id=${old.id}`)
  await count(phone).fill('7')
  await saveButton(phone).click()
  await phone.expectPage('pages/inventory/assembly')
  const edited = assemblies(phone).find((order) => order.id === old.id)!
  const { days } = phone.service.books.world
  // Takes the old date through its text and back, so it is compared in the form that this round
  // trip leaves.
  const date = days.parse(days.text(old.date))
  expect(edited).toMatchObject({ qty: 7, date, operatorId: old.operatorId, fee: old.fee })
  expect([edited, ...edited.items].map((one) => [one.id, one.skuId, one.warehouseId])).toEqual(before)
  // The newest record is still the disassembly from above, so the edit changed the old order and
  // did not add another.
  expect(assemblies(phone).at(-1)!.id).toBe(id)
})

test('what another counter changes of an order, or a recipe, that is being edited is not undone', async ({
  phone,
}) => {
  const { page, top, toast } = phone
  phone.service.books.settings.allowNegativeStock = 1
  await phone.openAs(OWNER)
  const order = assemblies(phone).findLast(
    ({ kind, isVoid, status }) => kind === 'assembly' && !isVoid && status === 1,
  )!
  const recipe = recipes(phone).at(-1)!
  for (const [route, path, { id, qty }] of [
    ['pages/inventory/assembly-add', 'assemble', order],
    ['pages/inventory/bom-add', 'bom', recipe],
  ] as const) {
    // Searches orders and recipes alike by id, so the same steps serve both rounds. It reads
    // afresh, so that the last call sees the saved state.
    const read = () => [...assemblies(phone), ...recipes(phone)].find((record) => record.id === id)!
    // The clone keeps the state both sides started from, untouched by later changes in the books.
    const { items, ...head } = structuredClone(read())
    await phone.openWith(`${route}?id=${id}`)
    await expect(count(phone)).toHaveValue(String(qty))
    const parts = top.locator('.part-line .number-box')
    // Our change is to the first part. The other counter changes the second part and the total
    // count, so no field is changed by both.
    await parts.first().fill('77')
    const theirs = items.map((item, at) => (at === 1 ? { ...item, qty: 55 } : item))
    await phone.sendElsewhere(`/tenant/inventory/stock/${path}/edit`, {
      ...head,
      qty: qty + 1,
      items: theirs,
    })

    await saveButton(phone).click()
    // The first save is turned down, and the form takes in the other counter's changes while
    // keeping ours.
    await expect(toast).toHaveText('单据刚在别处改过，已更新，请核对后再保存')
    await expect(count(phone)).toHaveValue(String(qty + 1))
    await expect(parts.nth(1)).toHaveValue('55')
    await saveButton(phone).click()
    // The record is read once the form is gone from the page, as the second save has then gone
    // through.
    await expect(page.locator(`.page-frame[data-route="${route}"]`)).toHaveCount(0)
    const now = read()
    // With a count of 4 and parts 1, 2, 3 at the start, the result must be 5 and 77, 55, 3.
    expect([now.qty, ...now.items.map((item) => item.qty)]).toEqual([
      qty + 1,
      77,
      55,
      ...items.slice(2).map((item) => item.qty),
    ])
  }
})

test('what was weighed elsewhere stays when a count is typed and deleted again; one more is one more', async ({
  phone,
}) => {
  const { top, service } = phone
  const order = assemblies(phone).findLast(({ kind, isVoid }) => kind === 'assembly' && !isVoid)!
  const [part] = order.items
  // Fractions are written straight into the books, before the page loads the order, as the count
  // box accepts whole numbers alone.
  order.qty = 0.4
  part!.qty = 2.5
  service.books.settings.allowNegativeStock = 1
  await phone.openAs(OWNER)
  await phone.openWith(`pages/inventory/assembly-add?id=${order.id}`)
  // Typing and deleting must bring back the loaded fraction, neither rounded nor left empty.
  for (const box of [count(phone), top.locator('.part-line .number-box').first()]) {
    await box.pressSequentially('3')
    await box.press('Backspace')
  }
  await top.getByRole('button', { name: '选择商品' }).click()
  // The goods picked are those of the first part, so its line should grow from 2.5 to 3.5.
  const picker = await pickGoods(phone, service.books.goods.get(part!.goodsId)!.name)
  await picker.getByRole('button', { name: '选好了' }).click()
  await saveButton(phone).click()
  await phone.expectPage('pages/inventory/assembly')
  const saved = assemblies(phone).find(({ id }) => id === order.id)!
  expect([saved.qty, saved.items[0]!.qty]).toEqual([0.4, 3.5])
})

test('an order that did not arrive can not be edited', async ({ phone }) => {
  const { id } = assemblies(phone)[0]!
  await phone.openAs(OWNER)
  phone.service.faults.add('/assemble/view', { drop: true })
  await phone.openWith(`pages/inventory/assembly-add?id=${id}`)
  await expect(phone.top.getByText('加载失败，暂时不能编辑')).toBeVisible()
  // Without the loaded order there must be no way to save, or an empty form could overwrite it.
  await expect(saveButton(phone)).toHaveCount(0)
  await phone.top.getByRole('button', { name: '重新加载' }).click()
  await expect(saveButton(phone)).toBeVisible()
})

test('orders are listed, narrowed, voided; recipes deleted', async ({ phone }) => {
  await phone.openAs(OWNER, 'pages/inventory/assembly')
  const rows = phone.top.locator('.order')
  await expect(rows).toHaveCount(8)

  // What is chosen and left beside the sheet counts from the next reading on, not for the next page.
  await phone.top.getByRole('button', { name: '筛选' }).click()
  await phone.page.getByRole('button', { name: '今日' }).click()
  // Closes the sheet by going back, without confirming the choice of today.
  await phone.back()
  // Scrolling to the end makes the list read on, and that reading must already follow the new
  // choice.
  await rows.last().scrollIntoViewIfNeeded()
  await expect(rows).not.toHaveCount(8)
  await phone.top.getByRole('button', { name: '筛选' }).click()
  await phone.page.getByRole('button', { name: '重置' }).click()

  // Somebody else was faster: what can't be done any more isn't offered any longer.
  await rows.filter({ hasText: '已完成' }).last().click()
  await phone.expectPage('pages/inventory/assembly-detail')
  const other = /ZH\d+/.exec(await phone.top.locator('.facts').innerText())![0]
  await phone.top.getByRole('button', { name: '作废' }).click()
  const { id } = assemblies(phone).find((order) => order.number === other)!
  // Voids the order from elsewhere while the question is open here, so the confirmation below
  // comes too late.
  await phone.sendElsewhere('/tenant/inventory/stock/assemble/void', { id })
  await phone.page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('单据已作废')
  // The refusal must also update the page: a voided order offers no printing.
  await expect(phone.top.getByRole('button', { name: '打印' })).toHaveCount(0)
  await phone.back()

  await rows.filter({ hasText: '已完成' }).first().click()
  await phone.expectPage('pages/inventory/assembly-detail')
  const no = /ZH\d+/.exec(await phone.top.locator('.facts').innerText())![0]
  await phone.top.getByRole('button', { name: '作废' }).click()
  await phone.page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('已作废')
  await expect(phone.top.getByRole('button', { name: '打印' })).toHaveCount(0)
  await phone.back()
  // The list behind has to drop the voided order by itself, without being opened anew.
  await expect(phone.top.getByText(no)).toHaveCount(0)

  await phone.openWith('pages/inventory/bom')
  await phone.top.locator('.recipe', { hasText: '学生文具包' }).click()
  await phone.top.getByRole('button', { name: '删除' }).click()
  await phone.page.getByRole('button', { name: '确定' }).click()
  await phone.expectPage('pages/inventory/bom')
  // Sees a remaining recipe first, because a list that is still loading would also show none of
  // the deleted one.
  await expect(phone.top.getByText('看球零食桶')).toBeVisible()
  await expect(phone.top.getByText('学生文具包')).toHaveCount(0)
})
