/*
 * Hands out links to a tenant's documents and goods and answers whoever opens them. Making a link
 * stores a share with a secret in the tenant's books; an open call knows no tenant, so it searches
 * the books of all tenants for the secret and goes on with the books it was found in. Document
 * shares are either tokens, which need the matching type and id beside them, or codes, which are
 * enough alone, and neither is accepted for the other. A document share holds just the document's
 * id, so pages, pictures and files show the record as it is when opened.
 */
import type {
  ShareCode,
  ShareCodeView,
  SharedDocument,
  ShareRecord as ShareRow,
  ShareViews,
} from '@/api/records'
import type { Books } from '../books/books'
import type { TradeRecord } from '../books/documents'
import {
  documentFaces,
  faceOf,
  newSecret,
  PRINT_TITLES,
  shopFace,
  shownSums,
  type ShareRecord,
} from '../books/printing'
import type { World } from '../books/world'
import { open, RawReply, type Call, type Calls, type OpenCall } from '../frame/call'
import { Input } from '../frame/input'
import { holds, paged } from '../frame/lists'
import { cents, sumTidy } from '../frame/numbers'
import { known, Refusal, SHARE_CLOSED } from '../frame/refusal'
import { cardPicture } from '../paper/card'
import { toPdf } from '../paper/pdf'
import { sheetsOf } from '../paper/printed'
import { trimmed } from '../paper/sheet'
import { toSvg } from '../paper/svg'
import { viewLine } from '../trade/view'
import { priceGoods, shareGoods, viewGoodsShare } from './shared-goods'

/**
 * In seconds, like the times that expireAt is compared with.
 */
const DAY = 86_400
const titleOf = ({ kind }: TradeRecord) => PRINT_TITLES[documentFaces[kind].print]

/**
 * Gives the second at which a link ends, or 0 for one without an end, which zero or negative days
 * ask for. With 7 days it is now + 604,800.
 */
const endOf = ({ input, now }: Call) => {
  const days = input.whole('expireDays', 7)
  return days > 0 ? now + days * DAY : 0
}

// --- Links ---

/** Makes a link to one of the tenant's documents. */
function shareDocument(call: Call, idKey: string, isCode: boolean) {
  const { books, input, now } = call
  // Looks in the caller's books alone, so another tenant's document is refused just like one that
  // doesn't exist.
  const record = known(books.trades.live(input.whole(idKey)), '单据不存在')
  // The type sent must fit the kind on record, and a mismatch gets the same message as an unknown
  // id.
  if (documentFaces[record.kind].share !== input.text('docType')) throw new Refusal('单据不存在')
  return books.shares.put({
    id: books.nextId(),
    documentId: record.id,
    secret: newSecret(isCode),
    isCode,
    createTime: now,
    expireAt: endOf(call),
    isCancelled: false,
    views: [],
  })
}

function createCode(call: Call): ShareCode {
  // Whatever isn't goods is treated as a document. Both branches yield a secret and an end, and
  // the page in the path has to suit the branch.
  const isGoods = call.input.text('bizType') === 'goods'
  const { secret, expireAt } = isGoods ? shareGoods(call, endOf(call)) : shareDocument(call, 'id', true)
  const page = isGoods ? '/pages/goods/goods-share-view' : '/pages/share/doc'
  return { code: secret, expireAt, path: `${page}?c=${secret}` }
}

interface OpenShare<T> {
  books: Books
  share: T
}

/** The share of a token or code in any tenant, while it is neither cancelled, deleted nor past its end. */
function findShare<T extends { secret: string; expireAt: number; isCancelled?: boolean }>(
  world: World,
  secret: string,
  sharesOf: (books: Books) => T[],
): OpenShare<T> | undefined {
  // An empty secret searches no tenant at all.
  for (const books of secret ? world.tenants.values() : []) {
    const share = sharesOf(books).find((entry) => entry.secret === secret)
    // The end itself is already too late: a share with expireAt 1000 opens at 999 and not at 1000.
    // An expireAt of 0 never closes.
    const isOpen = share && !share.isCancelled && (!share.expireAt || share.expireAt > world.now)
    // The books go along with the share, because its document id has to be looked up in that same
    // tenant.
    if (isOpen) return { books, share }
  }
  return undefined
}

/** The document that a code opens. */
export const findCode = (world: World, code: string) =>
  findShare(world, code, (books) => books.shares.all().filter(({ isCode }) => isCode))

// --- What a link shows ---

function viewDocument(books: Books, record: TradeRecord): SharedDocument {
  const { name, phone, logo } = shopFace(books)
  // Taken from the record and not from its kind alone, since the labels change with its state: a
  // void sale order has another total label and an empty paid label.
  const { share, totalLabel, paidLabel } = faceOf(record)
  const { total, paid } = shownSums(books, record)
  // The deposit counts as paid. With a total of 500, 50 paid and a deposit of 100, paidText is
  // "150.00" and the label says that it includes the deposit. Without a paid label both texts stay
  // empty.
  const { depositDeduct: deposit } = record
  return {
    docType: share,
    docId: record.id,
    shopName: name,
    shopPhone: phone,
    shopLogo: logo,
    docTitle: titleOf(record),
    partyName: books.party(record.party)?.name ?? '',
    orderNo: record.number,
    billDateText: books.world.days.text(record.date),
    totalLabel,
    totalText: total.toFixed(2),
    paidLabel: paidLabel && deposit ? `${paidLabel}（含订金）` : paidLabel,
    // The page takes it off the total to tell what is left to pay.
    paidText: paidLabel && cents(paid + deposit).toFixed(2),
    itemQtyText: String(sumTidy(record.lines, (line) => line.quantity)),
    items: record.lines.map((line) => {
      const { goodsName, goodsSpec, goodsBarcode, goodsImage, unitName, quantity, price, amount } = viewLine(
        books,
        record,
        line,
      )
      return {
        name: goodsName,
        spec: goodsSpec,
        barcode: goodsBarcode,
        image: goodsImage,
        qtyText: String(quantity),
        qty: quantity,
        unit: unitName,
        priceText: price.toFixed(2),
        price,
        amountText: amount.toFixed(2),
        amount,
      }
    }),
  }
}

/**
 * Tries the document codes first and the goods shares after them; a code found in neither, or one
 * that has ended, is refused with SHARE_CLOSED.
 */
function viewCode({ world, input, now }: OpenCall): ShareCodeView {
  const code = input.text('code')
  const found = findCode(world, code)
  if (found) {
    const { books, share } = found
    // The document can have been deleted after it was shared, and the look is then refused before
    // it is counted.
    const record = known(books.trades.live(share.documentId))
    // Each counted look adds its time at the end. The length of this list is the view count and
    // its last entry the latest look, so the order must stay oldest first.
    if (!input.on('noTrack')) share.views.push(now)
    return { docType: documentFaces[record.kind].share, docId: record.id, doc: viewDocument(books, record) }
  }
  const goods = findShare(world, code, (books) => books.goodsShares.all())
  if (!goods) throw new Refusal('分享链接已失效', SHARE_CLOSED)
  return viewGoodsShare(goods.books, goods.share)
}

// --- Pictures and files ---

const closed = () => new RawReply('text/plain; charset=utf-8', '分享链接已失效', 404)
/**
 * A copy kept by a browser or proxy would still show the document after the link was cancelled.
 */
const headers = { 'Cache-Control': 'no-store' }

/** The shared document as its token names it; another type or id opens nothing. */
function findToken({ world, input }: OpenCall) {
  const found = findShare(world, input.text('token'), (books) =>
    books.shares.all().filter(({ isCode }) => !isCode),
  )
  // Found only while the document itself is still live; otherwise the caller gets undefined and
  // answers with the closed reply.
  const record = found?.books.trades.live(found.share.documentId)
  if (!found || !record || record.id !== input.whole('id')) return undefined
  return documentFaces[record.kind].share === input.text('docType') ? found : undefined
}

/**
 * Prints with the layout of the document's kind, takes the template from the visitor's request,
 * and uses the first sheet.
 */
function sheetOf({ books, share }: OpenShare<ShareRecord>, input: Input) {
  const { kind, id } = books.trades.live(share.documentId)!
  return sheetsOf(books, documentFaces[kind].print, id, input.whole('templateId'))[0]
}

function pictureOf(found: OpenShare<ShareRecord> | undefined, input: Input) {
  const sheet = found && sheetOf(found, input)
  if (!sheet) return closed()
  // Held between 1 and 4: a scale of 9 becomes 4, and 0 becomes 1.
  const scale = Math.min(Math.max(input.number('scale', 1), 1), 4)
  return new RawReply('image/svg+xml', toSvg(trimmed(sheet), scale), 200, headers)
}

/**
 * Works like pictureOf, but the sheet goes into the PDF untrimmed and without a scale.
 */
function fileOf(found: OpenShare<ShareRecord> | undefined, input: Input) {
  const sheet = found && sheetOf(found, input)
  return sheet ? new RawReply('application/pdf', toPdf([sheet]), 200, headers) : closed()
}

const CARD_WIDTH = 500

function card({ world, input }: OpenCall) {
  const code = input.text('code')
  // The picture depends on the width alone and shows nothing of the share. The code is looked up
  // just so that a closed link has no card.
  if (!findCode(world, code) && !findShare(world, code, (books) => books.goodsShares.all())) return closed()
  // A given w wins over scale; without it, a scale of 2 asks for 1000.
  const wanted = input.whole('w') || CARD_WIDTH * input.whole('scale', 1)
  // A missing or zero maxBytes sets no limit.
  const limit = input.whole('maxBytes') || Infinity
  let width = Math.min(Math.max(wanted, 50), 2000)
  let picture = cardPicture(width)
  // Halves the width until the file fits: 500, 250, 125, 63, 32. It stops once the width is 50 or
  // less, so the last picture may still be larger than the limit.
  while (picture.length > limit && width > 50) picture = cardPicture((width = Math.round(width / 2)))
  return new RawReply('image/png', picture, 200, headers)
}

// --- Share management ---

function viewShare(books: Books, share: ShareRecord): ShareRow & { docType: string } {
  // Uses get and not live, so a share stays in the list after its document was deleted.
  const record = books.trades.get(share.documentId)!
  // The status tells cancelled from not cancelled. A share past its end keeps 1, and expireAt
  // tells the rest.
  return {
    id: share.id,
    docType: documentFaces[record.kind].share,
    docTitle: titleOf(record),
    partyName: books.party(record.party)?.name ?? '',
    orderNo: record.number,
    totalText: shownSums(books, record).total.toFixed(2),
    status: share.isCancelled ? 0 : 1,
    expireAt: share.expireAt,
    viewCount: share.views.length,
    lastViewAt: share.views.at(-1) ?? 0,
    createTime: share.createTime,
  }
}

function listShares({ books, input }: Call) {
  const status = input.whole('status', -1)
  // Rows are built before filtering, because title, party and number come from the document and
  // not from the share. An empty docType in the request matches every row.
  const rows = books.shares
    .all()
    .map((share) => viewShare(books, share))
    .filter(
      (row) =>
        [row.docType, ''].includes(input.text('docType')) &&
        (status < 0 || row.status === status) &&
        holds(input.text('keyword'), row.docTitle, row.partyName, row.orderNo),
    )
    .toSorted((a, b) => b.createTime - a.createTime || b.id - a.id)
  // The type served the filter and is left out of the reply.
  return paged(rows, input, ({ docType: _, ...row }) => row)
}

function shareViews({ books, input }: Call): ShareViews {
  // Turns a copy around, so the stored times keep their order. An unknown share gives an empty
  // page and a lastViewAt of 0.
  const rows = (books.shares.live(input.whole('id'))?.views ?? []).toReversed()
  return {
    ...paged(rows, input, (createTime) => ({ viewerName: '访客', createTime })),
    lastViewAt: rows[0] ?? 0,
  }
}

function changeShares({ books, input }: Call, change: (share: ShareRecord) => void) {
  // All ids are resolved before the first change, so one unknown id refuses the whole request and
  // leaves the other shares as they were.
  const shares = input.ids('ids').map((id) => known(books.shares.live(id), '分享记录不存在'))
  if (!shares.length) throw new Refusal('分享记录不存在')
  for (const share of shares) change(share)
  books.touch()
}

const SHARE = '/tenant/share'

/**
 * Calls wrapped in open work for visitors without a token and must find the tenant through the
 * secret; the others get the signed-in tenant's books.
 */
export const sharingCalls: Calls = {
  [`POST ${SHARE}/doc/create`]: (call) => ({ token: shareDocument(call, 'docId', false).secret }),
  [`GET ${SHARE}/doc/image`]: open((call) => pictureOf(findToken(call), call.input)),
  [`GET ${SHARE}/doc/pdf`]: open((call) => fileOf(findToken(call), call.input)),
  [`GET ${SHARE}/doc/list`]: listShares,
  [`GET ${SHARE}/doc/view-log`]: shareViews,
  // A cancelled share stays in the list with status 0, while a deleted one drops out of it. Both
  // stop opening at once.
  [`POST ${SHARE}/doc/cancel`]: (call) => changeShares(call, (share) => (share.isCancelled = true)),
  [`POST ${SHARE}/doc/delete`]: (call) => changeShares(call, (share) => (share.deleted = true)),
  [`POST ${SHARE}/code/create`]: createCode,
  [`GET ${SHARE}/code/view`]: open(viewCode),
  [`GET ${SHARE}/code/card`]: open(card),
  [`GET ${SHARE}/code/image`]: open(({ world, input }) =>
    pictureOf(findCode(world, input.text('code')), input),
  ),
  [`POST ${SHARE}/pricing`]: priceGoods,
}
