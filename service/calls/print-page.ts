import type { PrintTaskBody } from '@/api/records'
import { documentFaces, PRINT_TITLES, type PrintKey } from '../books/printing'
import { open, RawReply, type Calls, type OpenCall } from '../frame/call'
import { known, Refusal, refuseIf } from '../frame/refusal'
import { printPage } from '../paper/print-page'
import { sheetsOf, templateOf } from '../paper/printed'
import type { Sheet } from '../paper/sheet'
import { toSvg } from '../paper/svg'
import { boundPrinters } from './printing'
import { findCode } from './sharing'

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

/**
 * Goods may have a label for each SKU. A count of its own says how many are wanted in all: they are dealt out in turn.
 */
const dealOut = (id: number, count: number, labels: Sheet[]) =>
  labels
    .slice(0, count)
    .map((label, at) => ({ id, copies: Math.ceil((count - at) / labels.length), sheets: [label] }))

const textsOn = ({ marks }: Sheet) => marks.flatMap((mark) => ('text' in mark ? [mark.text] : []))

/** What the print page asks for: its sheets as pictures, and the tasks that it is to hand on at once. */
function printSheets(call: OpenCall) {
  const { input } = call
  const { books, key, ids } = readable(call)
  const copies = Math.max(1, input.whole('copies', 1))
  const each = input.ids('docCopies')
  const documents = ids.flatMap((id, place) => {
    const sheets = sheetsOf(books, key, id, input.whole('templateId'), input.text('source'))
    const count = each[place]
    if (count && key === 'goods_label') return dealOut(id, count, sheets)
    return [{ id, copies: count ?? copies, sheets }]
  })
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

export const printPageCalls: Calls = {
  'GET /': open(
    () => new RawReply('text/html; charset=utf-8', printPage, 200, { 'Content-Security-Policy': PAGE_RULES }),
  ),
  'GET /tenant/print/sheets': open(printSheets),
}
