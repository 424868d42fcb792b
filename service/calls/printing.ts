/*
 * Manages a shop's printers, their paper bindings and the tasks sent to them, and gathers the
 * settings into one reply. Devices are not created here: they already stand in `books.printers`,
 * and binding or removing one flips `isBound`. Calls that name a printer by id look it up through
 * `findPrinter`, which sees bound devices alone, so a device must be bound before it can be made
 * the default, assigned to a paper or given a task.
 */
import type { CloudPrinter, PrintSetting, PrintTaskResult, PrintTemplateDetail } from '@/api/records'
import { nameOf, type Books } from '../books/books'
import { PRINT_TITLES, type PrinterRecord } from '../books/printing'
import { type Call, type Calls } from '../frame/call'
import { known, refuseIf } from '../frame/refusal'

const viewPrinter = (printer: PrinterRecord): CloudPrinter => {
  // Fields are picked by name, so the device's `key` stays out of the reply. A type outside 0 to 2
  // finds no text in the array and reads as not set.
  const { id, name, devid, classify, effectPtype, pwidth, pheight, isDefault, isOnline } = printer
  return {
    ...{ id, name, devid, classify, effectPtype, pwidth, pheight, isDefault },
    devName: name,
    onlineState: isOnline ? 'online' : 'offline',
    onlineStateText: isOnline ? '在线' : '离线',
    deviceStatusText: isOnline ? '正常' : '未连接',
    classifyText: classify === 2 ? '打印云盒' : '云打印机',
    ptypeText: ['未设置', '小票/针式', '标签'][effectPtype] ?? '未设置',
  }
}

export const boundPrinters = (books: Books) => books.printers.all().filter(({ isBound }) => isBound)

const printSetting = ({ books }: Call): PrintSetting => ({
  docTypes: Object.entries(PRINT_TITLES).map(([key, label]) => ({ key, label })),
  templates: books.templates.all().map(({ id, name, spec, docType, docLabel, isDefault }) => ({
    id,
    name,
    spec,
    docType,
    docLabel,
    isDefault,
  })),
  cloudPrinters: boundPrinters(books).map(viewPrinter),
  printerSettings: books.printerBindings.all().map(({ printerType, cloudPrinterId }) => ({
    printerType,
    cloudPrinterId,
    cloudPrinterName: nameOf(books.printers, cloudPrinterId),
    printerName: '',
  })),
  swaiotEnabled: true,
})

function templateDetail({ books, input }: Call): PrintTemplateDetail | null {
  // An unknown template answers null, where an unknown printer is refused.
  const found = books.templates.live(input.whole('id'))
  if (!found) return null
  const { paperType, paperWidth, paperHeight, marginTop, marginBottom, marginLeft, marginRight } = found
  const { designData } = found
  const margins = { marginTop, marginBottom, marginLeft, marginRight }
  return { paperType, paperWidth, paperHeight, ...margins, designData }
}

/**
 * Name, width and height, in millimetres. The ids sent out are places counted from 1, so A4 is 1
 * and the label is 6; a paper put in between would renumber those after it.
 */
const papers = [
  ['A4', 210, 297],
  ['二等分', 241, 140],
  ['三等分', 241, 93],
  ['小票 80mm', 80, 0],
  ['小票 58mm', 58, 0],
  ['标签 40×30', 40, 30],
] as const

// --- Devices ---

const findPrinter = (books: Books, id: number) =>
  known(
    boundPrinters(books).find((printer) => printer.id === id),
    '打印机不存在',
  )

function bindPrinter({ books, input }: Call) {
  const [devid, key] = [input.text('devid').trim(), input.text('key').trim()]
  // Both codes have to fit the same device. A wrong key gets the same answer as an unknown device,
  // and whether a device is taken is told only once both are right.
  const device = books.printers.all().find((printer) => printer.devid === devid && printer.key === key)
  const printer = known(device, '机器码或校验码不正确')
  refuseIf(printer.isBound, '该设备已被绑定')
  // Name, sizes and type are overwritten at each binding, so nothing of them is left from an
  // earlier one. A blank name becomes the device id.
  Object.assign(printer, {
    name: input.text('name').trim() || devid,
    classify: input.whole('classify', 1),
    pwidth: input.whole('pwidth'),
    pheight: input.whole('pheight'),
    effectPtype: input.whole('ptype'),
    isBound: true,
  })
  books.touch()
}

function removePrinter({ books, input }: Call) {
  const printer = findPrinter(books, input.whole('id'))
  // The device stays in the table with its codes, so it can be bound again later.
  printer.isBound = false
  printer.isDefault = false
  // Without this, the settings would go on naming the removed printer for its paper.
  for (const binding of books.printerBindings.all())
    if (binding.cloudPrinterId === printer.id) books.printerBindings.drop(binding.id)
  books.touch()
}

function setDefaultPrinter({ books, input }: Call) {
  const chosen = findPrinter(books, input.whole('id'))
  // One pass sets the chosen printer and clears the rest, unbound ones included, so at most one is
  // the default.
  for (const printer of books.printers.all()) printer.isDefault = printer === chosen
  books.touch()
}

const PAPER_TYPES = ['a4', 'dot_matrix', 'receipt', 'label'] as const

/** One printer for each kind of paper; 0 frees it. */
function saveBinding({ books, input }: Call) {
  // `find` returns the listed literal, not the plain input text, which gives the binding its
  // narrow type.
  const printerType = known(
    PAPER_TYPES.find((type) => type === input.text('printerType')),
    '纸张类型不存在',
  )
  const cloudPrinterId = input.whole('cloudPrinterId')
  // Checked before the old binding is dropped, so an unknown printer leaves the paper as it was.
  if (cloudPrinterId) findPrinter(books, cloudPrinterId)
  const old = books.printerBindings.all().find((binding) => binding.printerType === printerType)
  // The old row goes before the new one is put, which keeps one row at most for a paper. With 0
  // nothing follows.
  if (old) books.printerBindings.drop(old.id)
  if (cloudPrinterId) books.printerBindings.put({ id: books.nextId(), printerType, cloudPrinterId })
}

const [TAKEN, FAILED] = [2, 3]

/** No printer stands behind it: what came is kept for whoever wants to look. */
function submitTask({ books, input, now }: Call): PrintTaskResult {
  const printer = findPrinter(books, input.whole('printerId'))
  const state = printer.isOnline ? TAKEN : FAILED
  // A task for an offline printer is stored too, as failed. Scene and content type are fixed here
  // whatever the caller sends, and a copy count of 0 or less becomes 1.
  books.printTasks.put({
    id: books.nextId(),
    createTime: now,
    state,
    printerId: printer.id,
    scene: 'doc',
    docType: input.text('docType'),
    bizId: input.whole('bizId'),
    bizNo: input.text('bizNo'),
    title: input.text('title'),
    contentType: 5,
    content: input.text('content'),
    pcopy: Math.max(1, input.whole('pcopy', 1)),
  })
  return { state, taskMsg: state === FAILED ? '打印机离线' : '' }
}

const PRINT = '/tenant/settings/basic/print-setting'

export const printingCalls: Calls = {
  [`GET ${PRINT}`]: printSetting,
  [`GET ${PRINT}/template/detail`]: templateDetail,
  [`GET ${PRINT}/design/meta`]: () => ({
    papers: papers.map(([name, widthMm, heightMm], place) => ({ id: place + 1, name, widthMm, heightMm })),
  }),
  [`POST ${PRINT}/printer/save`]: saveBinding,
  [`POST ${PRINT}/cloud-printer/bind`]: bindPrinter,
  [`POST ${PRINT}/cloud-printer/remove`]: removePrinter,
  [`POST ${PRINT}/cloud-printer/set-default`]: setDefaultPrinter,
  // A device tells its state by itself here: nothing to ask it for.
  [`POST ${PRINT}/cloud-printer/sync`]: ({ books, input }) => void findPrinter(books, input.whole('id')),
  [`POST ${PRINT}/print-task/submit`]: submitTask,
}
