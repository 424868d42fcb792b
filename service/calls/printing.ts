import type {
  CloudPrinter,
  PrintSetting,
  PrintTaskBody,
  PrintTaskResult,
  PrintTemplateDetail,
} from '@/api/records'
import { nameOf, type Books } from '../books/books'
import { documentFaces, PRINT_TITLES, type PrinterRecord, type PrintKey } from '../books/printing'
import { open, RawReply, type Call, type Calls, type OpenCall } from '../frame/call'
import { known, Refusal, refuseIf } from '../frame/refusal'
import { printPage } from '../paper/print-page'
import { sheetsOf, templateOf } from '../paper/printed'
import type { Sheet } from '../paper/sheet'
import { toSvg } from '../paper/svg'
import { findCode } from './sharing'

const viewPrinter = (printer: PrinterRecord): CloudPrinter => {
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

const boundPrinters = (books: Books) => books.printers.all().filter(({ isBound }) => isBound)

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
  const found = books.templates.live(input.whole('id'))
  if (!found) return null
  const { paperType, paperWidth, paperHeight, marginTop, marginBottom, marginLeft, marginRight } = found
  const { designData } = found
  const margins = { marginTop, marginBottom, marginLeft, marginRight }
  return { paperType, paperWidth, paperHeight, ...margins, designData }
}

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
  const device = books.printers.all().find((printer) => printer.devid === devid && printer.key === key)
  const printer = known(device, '机器码或校验码不正确')
  refuseIf(printer.isBound, '该设备已被绑定')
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
  printer.isBound = false
  printer.isDefault = false
  for (const binding of books.printerBindings.all())
    if (binding.cloudPrinterId === printer.id) books.printerBindings.drop(binding.id)
  books.touch()
}

function setDefaultPrinter({ books, input }: Call) {
  const chosen = findPrinter(books, input.whole('id'))
  for (const printer of books.printers.all()) printer.isDefault = printer === chosen
  books.touch()
}

const PAPER_TYPES = ['a4', 'dot_matrix', 'receipt', 'label'] as const

/** One printer for each kind of paper; 0 frees it. */
function saveBinding({ books, input }: Call) {
  const printerType = known(
    PAPER_TYPES.find((type) => type === input.text('printerType')),
    '纸张类型不存在',
  )
  const cloudPrinterId = input.whole('cloudPrinterId')
  if (cloudPrinterId) findPrinter(books, cloudPrinterId)
  const old = books.printerBindings.all().find((binding) => binding.printerType === printerType)
  if (old) books.printerBindings.drop(old.id)
  if (cloudPrinterId) books.printerBindings.put({ id: books.nextId(), printerType, cloudPrinterId })
}

const [TAKEN, FAILED] = [2, 3]

/** No printer stands behind it: what came is kept for whoever wants to look. */
function submitTask({ books, input, now }: Call): PrintTaskResult {
  const printer = findPrinter(books, input.whole('printerId'))
  const state = printer.isOnline ? TAKEN : FAILED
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

// --- The print page ---

/** Whose documents the page may show: the user's own, or the one that a share code opens. */
function readable({ world, input, account }: OpenCall) {
  // Shared pages name the document as shares do.
  const asked = input.text('docType')
  const wanted = Object.values(documentFaces).find(({ share }) => share === asked)?.print ?? asked
  const key = known(
    (Object.keys(PRINT_TITLES) as PrintKey[]).find((entry) => entry === wanted),
    '单据类型不存在',
  )
  const ids = input.ids('ids')
  if (input.text('code')) {
    const { books, share } = known(findCode(world, input.text('code')), '分享链接已失效')
    const record = books.trades.live(share.documentId)
    const isShared = record && documentFaces[record.kind].print === key
    return { books, key, ids: ids.filter((id) => isShared && id === record.id) }
  }
  const books = account && world.tenants.get(account.tenantId)
  if (!books) throw new Refusal('请登录后打印')
  return { books, key, ids }
}

const textsOn = ({ marks }: Sheet) => marks.flatMap((mark) => ('text' in mark ? [mark.text] : []))

/** What the print page asks for: its sheets as pictures, and the tasks that it is to hand on at once. */
function printSheets(call: OpenCall) {
  const { input } = call
  const { books, key, ids } = readable(call)
  const copies = Math.max(1, input.whole('copies', 1))
  const each = input.ids('docCopies')
  const documents = ids.map((id, place) => ({
    id,
    copies: each[place] ?? copies,
    sheets: sheetsOf(books, key, id, input.whole('templateId'), input.text('source')),
  }))
  const found = documents.filter(({ sheets }) => sheets.length)
  refuseIf(!found.length, '单据不存在')
  const printer = boundPrinters(books).find(({ id }) => id === input.whole('printerId'))
  const count = found.reduce((sum, document) => sum + document.copies, 0)
  const note = [templateOf(books, key, input.whole('templateId'))?.name, printer?.name, `${count}份`]
  const tasks = found.map(({ id, copies: pcopy, sheets }): PrintTaskBody => {
    const print = sheets.flatMap(textsOn).map((cont) => ({ type: 'text', cont }))
    return {
      printerId: printer?.id ?? 0,
      scene: 'doc',
      docType: key,
      bizId: id,
      bizNo: '',
      title: PRINT_TITLES[key],
      contentType: 5,
      content: JSON.stringify({ print }),
      pcopy,
    }
  })
  return {
    note: note.filter(Boolean).join(' · '),
    sheets: found.flatMap(({ sheets }) => sheets.map((sheet) => toSvg(sheet, 96 / 72))),
    tasks: input.on('autoprint') && printer && !input.text('code') ? tasks : [],
  }
}

const PAGE_RULES =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:; connect-src 'self'"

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

  'GET /': open(
    () => new RawReply('text/html; charset=utf-8', printPage, 200, { 'Content-Security-Policy': PAGE_RULES }),
  ),
  'GET /tenant/print/sheets': open(printSheets),
}
