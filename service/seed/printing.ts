/*
 * Fills a tenant's books with sample print templates, cloud printers and shared links to
 * documents. The three parts do not depend on each other, but all write into the same `books` and
 * draw their ids from it. The shares are built from trades already booked, so documents have to be
 * added first.
 */
import type { Books } from '../books/books'
import { newSecret, PRINT_TITLES, type PrintKey } from '../books/printing'
import { newestFirst } from '../frame/lists'

const A4 = { paperType: 'A4', paperWidth: 210, paperHeight: 297 }
const THIRD = { paperType: '三等分', paperWidth: 241, paperHeight: 93 }
const ROLL = { paperType: '小票 80mm', paperWidth: 80, paperHeight: 0 }
const LABEL = { paperType: '标签 40×30', paperWidth: 40, paperHeight: 30 }
const margins = { marginTop: 5, marginBottom: 5, marginLeft: 5, marginRight: 5, designData: '{}' }

const isLabel = (key: PrintKey) => key.endsWith('_label')

/** Everything that is printed has a template from the first day. */
export function addTemplates(books: Books) {
  for (const [key, title] of Object.entries(PRINT_TITLES) as Array<[PrintKey, string]>) {
    const papers = isLabel(key) ? [LABEL] : key === 'sale_order' ? [A4, THIRD, ROLL] : [A4]
    // The first paper in the list becomes the default, so a sale order gets three templates and A4
    // leads. A height of 0 leaves the height out of the spec: the roll reads `80mm`, A4 reads
    // `210×297mm`.
    for (const [place, paper] of papers.entries()) {
      books.templates.put({
        id: books.nextId(),
        // A label's title says already what it is printed on.
        name: `${title}${paper.paperType.replace('标签', '')}模板`,
        spec: paper.paperHeight ? `${paper.paperWidth}×${paper.paperHeight}mm` : `${paper.paperWidth}mm`,
        docType: key,
        docLabel: title,
        isDefault: place === 0,
        ...paper,
        ...margins,
      })
    }
  }
}

/**
 * `facts` is spread last, so it overrides the defaults above it. The key is the tail of the device
 * id: YD80260001 gives 260001.
 */
function addPrinter(books: Books, name: string, devid: string, facts: object) {
  return books.printers.put({
    id: books.nextId(),
    name,
    devid,
    key: devid.slice(-6),
    classify: 1,
    effectPtype: 1,
    pwidth: 80,
    pheight: 0,
    isBound: true,
    isOnline: true,
    isDefault: false,
    ...facts,
  })
}

/** New in their boxes: every shop can bind them. */
export function addNewPrinters(books: Books) {
  addPrinter(books, '', 'YD80260003', { isBound: false })
  addPrinter(books, '', 'HZ00260004', { isBound: false, classify: 2, effectPtype: 0, pwidth: 0 })
}

/** Printers on line, off line and not yet bound. */
export function addPrinters(books: Books) {
  const { id } = addPrinter(books, '前台小票机', 'YD80260001', { isDefault: true })
  const label = { effectPtype: 2, pwidth: 40, pheight: 30, isOnline: false }
  addPrinter(books, '仓库标签机', 'YD40260002', label)
  addNewPrinters(books)
  books.printerBindings.put({ id: books.nextId(), printerType: 'receipt', cloudPrinterId: id })
}

const DAY = 86400

/** Links to documents: looked at, never opened, cancelled, expired. */
export function addShares(books: Books, now: number) {
  const documents = books.trades
    .all()
    .filter(({ isVoid, kind }) => !isVoid && kind !== 'purchaseReturn')
    .toSorted(newestFirst)
  for (const [place, { id }] of documents.slice(0, 12).entries()) {
    // Each link is a day older than the one before. Place 0 was made an hour ago; place 7 ran out
    // an hour ago, as its seven days are over.
    const createTime = now - place * DAY - 3600
    books.shares.put({
      id: books.nextId(),
      documentId: id,
      secret: newSecret(place % 2 === 0),
      isCode: place % 2 === 0,
      createTime,
      expireAt: place === 4 ? 0 : createTime + 7 * DAY,
      isCancelled: place === 2,
      views: place % 3 === 1 ? [] : [createTime + 600, createTime + 1800],
    })
  }
}
