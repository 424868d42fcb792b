// How forms are filled: shared by the kinds.

/** A remark that is typed on the page itself. */
export const note = {
  fill: ({ top }, mark) => top.getByRole('textbox', { name: '备注' }).fill(mark),
  typed: ({ top }) => top.getByRole('textbox', { name: '备注' }).inputValue({ timeout: 500 }),
}

/** A remark that is typed in a sheet of its own. */
export const chipNote = {
  async fill({ top, page }, mark) {
    await top.locator('.note-chips .note-chip, .last .note-chip').last().click()
    await page.getByPlaceholder('请输入备注').fill(mark)
    await page.getByRole('button', { name: '确定' }).last().click()
  },
  typed: ({ top }) => top.locator('.note-chip').last().innerText({ timeout: 500 }),
}

/** `asks`: the editor wants to know the quantity at once. */
export async function pickGoods({ page, top }, names, asks = false) {
  await top.getByRole('button', { name: '选择商品' }).last().click()
  for (const name of names) {
    await page.getByPlaceholder('名称/条形码/编号货号/简拼').fill(name)
    // The goods that were there before the search make room.
    const cards = page.locator('.picker-card')
    await cards.filter({ hasNotText: name }).first().waitFor({ state: 'hidden' })
    await cards.first().getByLabel('增加').click()
    if (asks) await page.locator('.bottom-sheet:visible').last().getByRole('button', { name: '确定' }).click()
  }
  await page.getByRole('button', { name: '选好了' }).click()
}

/** The customer or supplier in the head of an editor. */
export async function chooseParty({ top }, name) {
  await top.locator('.head-choice').click()
  await top.getByRole('searchbox').fill(name)
  await top.getByText(name, { exact: true }).first().click()
  await top.locator('.head-choice', { hasText: name }).waitFor()
}

/** Another counter changes the edited record: `part` gives what holds the `key`. */
export const changedElsewhere =
  (table, key, value, part = (record) => record) =>
  ({ books }, { id }) => {
    const holder = () => part(books[table].get(id))
    holder()[key] = value
    books.touch()
    return () => holder()?.[key] === value
  }

/** How many of a table's records hold the mark. */
export const countIn =
  (table, key = 'remark') =>
  (books, mark) =>
    books[table].all().filter((record) => record[key] === mark).length
