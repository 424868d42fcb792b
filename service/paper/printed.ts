/*
 * Turns a record of the books into printable sheets. sheetsOf picks the paper and then takes one
 * of two ways: label keys lead to labelsOf, which makes a label for a serial, a package or each
 * SKU of goods; other keys lead through billOf to findBill, which finds the record and hands it to
 * the function for its kind. Those functions only lay out texts and sums, while the sheet module
 * does the drawing.
 */
import { formatAmountInCapitals } from '@/utils/capitals'
import { nameOf, type Books } from '../books/books'
import { liveSkus, mainPrice, skuTexts, usualLevels } from '../books/catalogue'
import type { AssemblyRecord, SettlementRecord, StockTransferRecord, TradeRecord } from '../books/documents'
import { documentFaces, faceOf, PRINT_TITLES, shopFace, shownSums, type PrintKey } from '../books/printing'
import { cents, sumTidy } from '../frame/numbers'
import { standing } from '../ledgers/money'
import { serialsOf } from '../ledgers/serials'
import { assemblyCost, goodsTotal, lineAmount } from '../trade/amounts'
import { tradeSpecs } from '../trade/kinds'
import { settlementAmount } from '../trade/settle'
import { A4, billSheet, labelSheet, type Bill, type Column, type Label, type Sheet } from './sheet'

const money = (value: number) => value.toFixed(2)

/**
 * The shares of a bill's columns add up to 100: 5 + 31 + 22 + 14 + 12 + 16 for a trade. A bill
 * that leaves columns out widens the others to match, as a transfer does with 5 + 45 + 30 + 20.
 */
const number: Column = { title: '序', share: 5, align: 'middle' }
const goods: Column = { title: '商品名称', share: 31, align: 'start' }
const spec: Column = { title: '规格', share: 22, align: 'start' }
const quantity: Column = { title: '数量', share: 14, align: 'middle' }
const price: Column = { title: '单价', share: 12, align: 'end' }
const amount: Column = { title: '金额', share: 16, align: 'end' }

/**
 * The closing lines that the bills share: the shop's address and phone, who made the document, and
 * room for a signature.
 */
function billFoot(books: Books, createdBy: number) {
  const { address, phone } = shopFace(books)
  return [
    [`地址：${address}`, `电话：${phone}`],
    [`制单：${books.personName(createdBy)}`, '签字：'],
  ]
}

function tradeBill(books: Books, record: TradeRecord) {
  const { number: no, lines, party, date, createdBy, remark, kind } = record
  const { total, paid } = shownSums(books, record)
  const { totalLabel, paidLabel } = faceOf(record)
  const goodsSum = goodsTotal(lines)
  // On a return freight counts against the goods. The discount is what remains unexplained: goods
  // of 100 and freight of 10 with a total of 105 leave 5. Whichever of the two is 0 goes
  // unprinted.
  const freight = tradeSpecs[kind].isReturn ? -record.freight : record.freight
  // Who adds up the column finds how it comes to the total.
  const between = Object.entries({ 优惠: cents(goodsSum + freight - total), 运费: freight }).flatMap(
    ([name, value]) => (value ? [`${name}：${money(value)}`] : []),
  )
  // Rows in the foot depend on the record: the paid amount needs a label for its kind, the open
  // amount a kind that moves stock, and deposit and remark appear only when there are any.
  return {
    head: [
      [`${party.kind === 'customer' ? '客户' : '供应商'}：${books.party(party)?.name ?? ''}`],
      [`单号：${no}`, `日期：${books.world.days.text(date)}`],
    ],
    columns: [number, goods, spec, quantity, price, amount],
    rows: lines.map((line, place) => [
      String(place + 1),
      line.goodsName,
      line.goodsSpec,
      `${line.quantity}${line.unitName}`,
      money(line.price),
      money(lineAmount(line)),
    ]),
    sums: ['', '', '', String(sumTidy(lines, (line) => line.quantity)), '', money(goodsSum)],
    inWords: formatAmountInCapitals(goodsSum),
    foot: [
      ...(between.length ? [between] : []),
      [
        `${totalLabel}：${money(total)}`,
        ...(paidLabel ? [`${paidLabel}：${money(paid)}`] : []),
        ...(tradeSpecs[kind].stock ? [`未结：${money(standing(books, record).open)}`] : []),
      ],
      // A fourth beside those would run into them.
      ...(record.depositDeduct ? [[`订金抵扣：${money(record.depositDeduct)}`]] : []),
      ...(remark ? [[`备注：${remark}`]] : []),
      ...billFoot(books, createdBy),
    ],
  }
}

/**
 * A transfer changes no debts, so its bill shows quantities without prices or amounts.
 */
function transferBill(books: Books, record: StockTransferRecord) {
  return {
    head: [
      [
        `调出：${nameOf(books.warehouses, record.fromWarehouseId)}`,
        `调入：${nameOf(books.warehouses, record.toWarehouseId)}`,
      ],
      [`单号：${record.number}`, `日期：${books.world.days.text(record.date)}`],
    ],
    columns: [number, { ...goods, share: 45 }, { ...spec, share: 30 }, { ...quantity, share: 20 }],
    rows: record.items.map((item, place) => {
      // Names are looked up by SKU, whereas the lines of a trade bring their own.
      const { goodsName, goodsSpec } = skuTexts(books, item.skuId)
      return [String(place + 1), goodsName, goodsSpec, `${item.qty}${item.unitName}`]
    }),
    sums: ['', '', '', String(sumTidy(record.items, ({ qty }) => qty))],
    foot: billFoot(books, record.createdBy),
  }
}

function assemblyBill(books: Books, record: AssemblyRecord) {
  const { goodsName, goodsSpec } = skuTexts(books, record.skuId)
  // The total includes the fee, so the sum under the components is the total less the fee: 130
  // with a fee of 10 shows 120 below the column and 130 in the foot.
  const total = assemblyCost(record)
  return {
    head: [
      [`商品：${[goodsName, goodsSpec].filter(Boolean).join(' ')} ${record.qty}${record.unitName}`],
      [`仓库：${nameOf(books.warehouses, record.warehouseId)}`],
      [`单号：${record.number}`, `日期：${books.world.days.text(record.date)}`],
    ],
    columns: [number, { ...goods, title: '子件' }, spec, quantity, price, amount],
    rows: record.items.map((item, place) => {
      const texts = skuTexts(books, item.skuId)
      return [
        String(place + 1),
        texts.goodsName,
        texts.goodsSpec,
        `${item.qty}${item.unitName}`,
        money(item.unitCost),
        money(item.qty * item.unitCost),
      ]
    }),
    sums: ['', '', '', String(sumTidy(record.items, ({ qty }) => qty)), '', money(total - record.fee)],
    foot: [[`费用：${money(record.fee)}`, `总成本：${money(total)}`], ...billFoot(books, record.createdBy)],
  }
}

/**
 * A settlement with an advance prints that as its single row, with no document amount; otherwise
 * each settled document gets a row. A source that cannot be found leaves its number blank but
 * keeps its amounts.
 */
function settlementBill(books: Books, record: SettlementRecord) {
  const total = settlementAmount(record)
  return {
    head: [
      [
        `往来单位：${books.party(record.party)?.name ?? ''}`,
        `账户：${nameOf(books.wallets, record.accountId) || '现金'}`,
      ],
      [`单号：${record.number}`, `日期：${books.world.days.text(record.date)}`],
    ],
    columns: [
      number,
      { ...goods, title: '结算单据', share: 45 },
      { ...amount, title: '单据金额', share: 25 },
      { ...amount, title: '本次金额', share: 25 },
    ],
    rows: record.advance
      ? [['1', record.kind === 'receipt' ? '预收款' : '预付款', '', money(record.advance)]]
      : record.items.map((item, place) => [
          String(place + 1),
          books.trades.get(item.sourceId)?.number ?? '',
          money(item.docAmount),
          money(item.amount),
        ]),
    sums: ['', '', '', money(total)],
    inWords: formatAmountInCapitals(total),
    foot: billFoot(books, record.createdBy),
  }
}

/**
 * Looks for a live record by id and checks that it is printed under the key asked for, so an id
 * paired with the wrong kind of document gives undefined.
 */
function findBill(books: Books, key: PrintKey, id: number) {
  const trade = books.trades.live(id)
  // A trade with this id ends the search even when the key does not fit; the other collections are
  // then not tried.
  if (trade) return documentFaces[trade.kind].print === key ? tradeBill(books, trade) : undefined
  // Transfers have one key of their own, so it is compared before the lookup.
  const transfer = key === 'transfer_order' ? books.stockTransfers.live(id) : undefined
  if (transfer) return transferBill(books, transfer)
  const assembly = books.assemblies.live(id)
  // The key is made from the kind: "assembly" is printed as "assembly_order". Settlements below
  // follow the same pattern.
  if (assembly && key === `${assembly.kind}_order`) return assemblyBill(books, assembly)
  const settlement = books.settlements.live(id)
  return settlement && key === `${settlement.kind}_order` ? settlementBill(books, settlement) : undefined
}

/** The bill of a document; undefined when there is none of that kind and id. */
function billOf(books: Books, key: PrintKey, id: number): Bill | undefined {
  const found = findBill(books, key, id)
  // Shop and title are added here, which is why the functions for the single kinds leave them out.
  return found && { shop: books.shop.name, title: PRINT_TITLES[key], ...found }
}

/** The label of goods, of a package, or of one serial number. */
function labelsOf(books: Books, key: PrintKey, id: number, source: string): Label[] {
  // The index of the retail level in tierPrices; a level without a price prints as 0.00.
  const { retail } = usualLevels(books)
  if (key === 'serial_label') {
    // Serials are derived from documents rather than kept as records, so the id is searched for in
    // the whole list.
    const serial = serialsOf(books).find((entry) => entry.id === id)
    if (!serial) return []
    const { goods: entry, sku } = serial.place
    return [{ name: entry.name, spec: sku.skuKey, code: serial.sn, price: '' }]
  }
  // The id alone does not tell a package from goods; the source does, and anything but "package"
  // means goods.
  if (source === 'package') {
    const pack = books.packages.live(id)
    if (!pack) return []
    // The contents stand where a SKU's specification would: two of A and one of B read "A×2 B×1".
    const spec = pack.items.map((item) => `${item.goodsName}×${item.quantity}`).join(' ')
    return [{ name: pack.name, spec, code: pack.barcode, price: money(pack.tierPrices[retail] ?? 0) }]
  }
  const entry = books.goods.live(id)
  // Unknown goods give an empty list, so the callback runs only with an entry, which the "entry!"
  // below rests on.
  return (entry ? liveSkus(entry) : []).map((sku) => {
    const main = mainPrice(sku)
    // An empty barcode falls back to the code, and without either the label has an empty code.
    const code = main?.barcode || main?.code || ''
    return { name: entry!.name, spec: sku.skuKey, code, price: money(main?.tierPrices[retail] ?? 0) }
  })
}

const isLabel = (key: PrintKey) => key.endsWith('_label')

/** The template asked for, else the usual one of the document's kind. */
export function templateOf(books: Books, key: PrintKey, templateId = 0) {
  const own = books.templates.all().filter(({ docType }) => docType === key)
  // The default template comes before the first one listed. With none at all the result is
  // undefined, and sheetsOf prints on A4.
  return books.templates.live(templateId) ?? own.find(({ isDefault }) => isDefault) ?? own[0]
}

/** What is printed for one id: a bill, or a label for each SKU. Nothing when there is no such record. */
export function sheetsOf(books: Books, key: PrintKey, id: number, templateId = 0, source = ''): Sheet[] {
  const paper = templateOf(books, key, templateId) ?? A4
  // Each label becomes a sheet of its own, so goods with three live SKUs give three sheets.
  if (isLabel(key)) return labelsOf(books, key, id, source).map((label) => labelSheet(label, paper))
  const bill = billOf(books, key, id)
  return bill ? [billSheet(bill, paper)] : []
}
