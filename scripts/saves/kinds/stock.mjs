/*
 * Describes the saves around stock: transfers, stocktakes, assemblies, disassemblies and recipes.
 * Those that edit or add write the mark as a note, and the three kinds of note differ in where the
 * form keeps it. Adding entries put goods or a recipe into the form first and the note last, while
 * editing entries open a record that has its content already. Confirming a stocktake writes no
 * mark and is judged by the status of the record.
 */
import { changedElsewhere, chipNote, countIn, note, pickGoods } from './filling.mjs'

/**
 * The note is typed in a sheet and then stands as plain text in the foot bar, which is why `typed`
 * reads the inner text and not the value of an input.
 */
const sheetNote = {
  async fill({ page }, mark) {
    await page.getByRole('button', { name: '添加备注' }).click()
    await page.getByRole('textbox', { name: '备注' }).fill(mark)
    await page.locator('.bottom-sheet:visible').last().getByRole('button', { name: '保存' }).click()
  },
  typed: ({ top }) => top.locator('.foot-bar .remark').innerText({ timeout: 500 }),
}

/**
 * A stocktake that is neither confirmed nor voided. Both editing and confirming start from it, and
 * confirming is what gives it a status.
 */
const openCount = (books) => books.stocktakes.all().find(({ status, isVoid }) => !status && !isVoid)

export const stock = {
  transfer: {
    ...sheetNote,
    form: 'pages/inventory/transfer-add',
    url: 'pages/inventory/transfer',
    tap: '调拨',
    call: '/stock/transfer/add',
    count: countIn('stockTransfers'),
    async fill(phone, mark) {
      const { page, top } = phone
      for (const [side, name] of [
        ['调出', '主仓库'],
        ['调入', '冷藏仓'],
      ]) {
        // Each side opens a sheet of its own, so the option must be chosen before the next side is
        // tapped.
        await top.locator('.ticket button').filter({ hasText: side }).click()
        await page.locator('.bottom-sheet:visible').last().getByRole('option', { name }).click()
      }
      await pickGoods(phone, ['快充数据线'], true)
      await sheetNote.fill(phone, mark)
    },
  },
  'transfer edited': {
    ...sheetNote,
    form: 'pages/inventory/transfer-add',
    call: '/stock/transfer/edit',
    count: countIn('stockTransfers'),
    edited: (books) => books.stockTransfers.all().find(({ isVoid, remark }) => !isVoid && !remark),
    elsewhere: changedElsewhere('stockTransfers', 'remark', '轻放', ({ items }) => items[0]),
  },
  stocktake: {
    ...note,
    form: 'pages/inventory/stocktake-add',
    url: 'pages/inventory/stocktake',
    tap: '盘点',
    call: '/stock/check/add',
    count: countIn('stocktakes'),
    async fill(phone, mark) {
      // Waits until the choice in the head shows something other than the placeholder, and only
      // then picks goods.
      await phone.top.locator('.head-choice b', { hasNotText: '请选择' }).waitFor()
      await pickGoods(phone, ['快充数据线'], true)
      await note.fill(phone, mark)
    },
  },
  'stocktake edited': {
    ...note,
    form: 'pages/inventory/stocktake-add',
    call: '/stock/check/edit',
    count: countIn('stocktakes'),
    edited: openCount,
    elsewhere: changedElsewhere('stocktakes', 'actualStock', 77, ({ items }) => items[0]),
  },
  'stocktake confirmed': {
    form: 'pages/inventory/stocktake-detail',
    isAlone: true,
    source: ['id', openCount],
    call: '/stock/check/confirm',
    button: ({ page }) => page.locator('.van-dialog').getByRole('button', { name: '确定' }),
    fill: ({ top }) => top.getByRole('button', { name: '确认盘点' }).click(),
    // The status itself serves as the count: 0 before and 1 afterwards make one booking.
    count: (books, _, { id }) => books.stocktakes.get(id).status,
    // `play` asks this only when the save is booked and the phone is still on this page. A button
    // that is still offered then means that the page shows the state from before.
    async shown({ top, books }, { id }) {
      const offers = await top.getByRole('button', { name: '确认盘点' }).count()
      return offers && books.stocktakes.get(id).status ? 'still offers to confirm it' : ''
    },
  },
  'assembly edited': {
    ...chipNote,
    form: 'pages/inventory/assembly-add',
    call: '/assemble/edit',
    count: countIn('assemblies'),
    // Assemblies and disassemblies share a table, so the kind has to be checked as well.
    edited: (books) =>
      books.assemblies.all().find(({ kind, status, isVoid }) => kind === 'assembly' && status && !isVoid),
    elsewhere: changedElsewhere('assemblies', 'fee', 12.34),
  },
  assembly: {
    ...chipNote,
    form: 'pages/inventory/assembly-add',
    url: 'pages/inventory/assembly',
    tap: '组装',
    call: '/assemble/add',
    count: countIn('assemblies'),
    async fill(phone, mark) {
      await phone.top.getByRole('button', { name: /从配方带入/ }).click()
      await phone.page.locator('.recipe', { hasText: '零食大礼包' }).last().click()
      // The parts come from the recipe, so the note waits until the first of them is in the form.
      await phone.top.locator('.part-line').first().waitFor()
      await chipNote.fill(phone, mark)
    },
  },
  disassembly: {
    ...chipNote,
    form: 'pages/inventory/disassembly-add',
    url: 'pages/inventory/disassembly-add',
    call: '/disassemble/add',
    count: countIn('assemblies'),
    async fill(phone, mark) {
      // No `tap` is given and `url` equals the form, so the tile leads straight here.
      await phone.top.getByRole('button', { name: /从配方带入/ }).click()
      await phone.page.locator('.recipe', { hasText: '办公文具礼盒' }).last().click()
      await phone.top.locator('.part-line').first().waitFor()
      await chipNote.fill(phone, mark)
    },
  },
  'recipe edited': {
    ...chipNote,
    form: 'pages/inventory/bom-add',
    call: '/bom/edit',
    count: countIn('recipes'),
    edited: (books) => books.recipes.all()[0],
    elsewhere: changedElsewhere('recipes', 'qty', 7, ({ items }) => items[0]),
  },
}
