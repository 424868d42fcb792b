import { PRINT_TITLES, shareKeys, shareTotal, type PrinterRecord, type ShareRecord } from '../books/printing'
import type { Call, Calls } from '../frame/call'
import { holds, paged } from '../frame/lists'
import { nameOf } from '../books/books'

const viewPrinter = ({
  isOnline,
  effectPtype,
  classify,
  key: _,
  isBound: __,
  ...printer
}: PrinterRecord) => ({
  ...printer,
  devName: printer.name,
  onlineState: isOnline ? 'online' : 'offline',
  onlineStateText: isOnline ? '在线' : '离线',
  deviceStatusText: isOnline ? '正常' : '未连接',
  classify,
  classifyText: classify === 2 ? '打印云盒' : '云打印机',
  effectPtype,
  ptypeText: ['未设置', '小票/针式', '标签'][effectPtype],
})

function printSetting({ books }: Call) {
  return {
    docTypes: Object.entries(PRINT_TITLES).map(([key, label]) => ({ key, label })),
    templates: books.templates.all().map(({ id, name, spec, docType, docLabel, isDefault }) => ({
      id,
      name,
      spec,
      docType,
      docLabel,
      isDefault,
    })),
    cloudPrinters: books.printers
      .all()
      .filter(({ isBound }) => isBound)
      .map(viewPrinter),
    printerSettings: books.printerBindings.all().map(({ printerType, cloudPrinterId }) => ({
      printerType,
      cloudPrinterId,
      cloudPrinterName: nameOf(books.printers, cloudPrinterId),
      printerName: '',
    })),
    swaiotEnabled: true,
  }
}

function templateDetail({ books, input }: Call) {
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

function viewShare({ books }: Call, share: ShareRecord) {
  const record = books.trades.get(share.documentId)!
  const key = shareKeys[record.kind]
  return {
    id: share.id,
    docType: key,
    docTitle: PRINT_TITLES[key === 'sale_quote' ? 'quotation' : (key as 'sale_order')],
    partyName: books.party(record.party)?.name ?? '',
    orderNo: record.number,
    totalText: shareTotal(books, record).toFixed(2),
    status: share.isCancelled ? 0 : 1,
    expireAt: share.expireAt,
    viewCount: share.views.length,
    lastViewAt: share.views.at(-1) ?? 0,
    createTime: share.createTime,
  }
}

function listShares(call: Call) {
  const { books, input } = call
  const status = input.whole('status', -1)
  const rows = books.shares
    .all()
    .map((share) => viewShare(call, share))
    .filter(
      (row) =>
        [row.docType, ''].includes(input.text('docType')) &&
        (status < 0 || row.status === status) &&
        holds(input.text('keyword'), row.docTitle, row.partyName, row.orderNo),
    )
    .toSorted((a, b) => b.createTime - a.createTime)
  return paged(rows, input, ({ docType: _, ...row }) => row)
}

function shareViews({ books, input }: Call) {
  const views = books.shares.live(input.whole('id'))?.views ?? []
  const rows = views.toReversed()
  return {
    ...paged(rows, input, (createTime) => ({ viewerName: '访客', createTime })),
    lastViewAt: rows[0] ?? 0,
  }
}

const PRINT = '/tenant/settings/basic/print-setting'

export const printingCalls: Calls = {
  [`GET ${PRINT}`]: printSetting,
  [`GET ${PRINT}/template/detail`]: templateDetail,
  [`GET ${PRINT}/design/meta`]: () => ({
    papers: papers.map(([name, widthMm, heightMm], place) => ({ id: place + 1, name, widthMm, heightMm })),
  }),
  'GET /tenant/share/doc/list': listShares,
  'GET /tenant/share/doc/view-log': shareViews,
}
