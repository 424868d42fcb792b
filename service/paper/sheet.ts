import { barsOf } from './code128'

type Point = readonly [x: number, y: number]

/** What is drawn on paper, whatever it is drawn with. Lengths are points, from the upper left. */
export type Mark =
  | { at: Point; text: string; size: number; bold?: boolean; align?: 'start' | 'middle' | 'end' }
  | { from: Point; to: Point; isDashed?: boolean }
  | { corner: Point; width: number; height: number }

export interface Sheet {
  width: number
  height: number
  /** Where the text ends; the rest of the paper is empty. */
  end: number
  marks: Mark[]
}

/** What stands on a bill, in the order in which it is read. */
export interface Bill {
  shop: string
  title: string
  /** Lines of "名称：内容", up to three beside each other. */
  head: string[][]
  columns: Column[]
  rows: string[][]
  /** The table's last row, a text for each column; the sum in words stands before them. */
  sums: string[]
  inWords?: string
  foot: string[][]
}

export interface Column {
  title: string
  /** Share of the width. */
  share: number
  align: 'start' | 'middle' | 'end'
}

export interface Label {
  name: string
  spec: string
  code: string
  price: string
}

const POINTS_PER_MM = 72 / 25.4

/** Chinese characters are as wide as high, the others about half as wide. */
export const textWidth = (text: string, size: number) =>
  [...text].reduce((sum, character) => sum + (character > '\u2e7f' ? size : size * 0.56), 0)

function fit(text: string, size: number, width: number) {
  if (textWidth(text, size) <= width) return text
  const characters = [...text]
  while (characters.length && textWidth(`${characters.join('')}…`, size) > width) characters.pop()
  return `${characters.join('')}…`
}

const MARGIN = 28
const TEXT = 13.5
const ROW = 26

/** A page with a table, as long as the bill when it is longer than the paper. */
function page(bill: Bill, width: number, height: number): Sheet {
  const marks: Mark[] = []
  const right = width - MARGIN
  const inner = right - MARGIN
  let y = 48
  marks.push({ at: [width / 2, y], text: fit(bill.shop, 24, inner), size: 24, bold: true, align: 'middle' })
  y += 26
  marks.push({ at: [width / 2, y], text: bill.title, size: 17, align: 'middle' })
  y += 12
  const write = (lines: string[][]) => {
    for (const texts of lines) {
      y += 23
      for (const [place, text] of texts.entries()) {
        const isLast = place === texts.length - 1
        const align = place === 0 ? ('start' as const) : isLast ? ('end' as const) : ('middle' as const)
        const x = MARGIN + (place / Math.max(texts.length - 1, 1)) * inner
        marks.push({ at: [x, y], text: fit(text, TEXT, inner / texts.length), size: TEXT, align })
      }
    }
  }
  write(bill.head)
  y += 12

  const total = bill.columns.reduce((sum, { share }) => sum + share, 0)
  const edges = [MARGIN]
  for (const { share } of bill.columns) edges.push(edges.at(-1)! + (share / total) * inner)
  const top = y
  const rows = [bill.columns.map(({ title }) => title), ...bill.rows, bill.sums]
  for (const [place, row] of rows.entries()) {
    marks.push({ from: [MARGIN, y], to: [right, y] })
    for (const [at, column] of bill.columns.entries()) {
      const [left, end] = [edges[at]! + 5, edges[at + 1]! - 5]
      const x = { start: left, middle: (left + end) / 2, end }[column.align]
      const whole = row[at] ?? ''
      // A name may be cut, a figure is written smaller.
      const isFigure = column.align !== 'start'
      const size = isFigure ? Math.min(TEXT, (TEXT * (end - left)) / textWidth(whole, TEXT)) : TEXT
      const text = isFigure ? whole : fit(whole, TEXT, end - left)
      if (text) marks.push({ at: [x, y + 18], text, size, bold: place === 0, align: column.align })
    }
    y += ROW
  }
  marks.push({ from: [MARGIN, y], to: [right, y] })
  // The last row's first cell reaches to the first figure.
  const figures = bill.columns.findIndex(({ align }, at) => at > 0 && align !== 'start')
  const sum = fit(['合计', bill.inWords].filter(Boolean).join('：'), TEXT, edges[figures]! - MARGIN - 10)
  marks.push({ at: [MARGIN + 5, y - ROW + 18], text: sum, size: TEXT })
  for (const [at, x] of edges.entries()) {
    const isInside = at > 0 && at < figures
    marks.push({ from: [x, top], to: [x, isInside ? y - ROW : y] })
  }
  write(bill.foot)
  const end = y + MARGIN
  return { width, height: Math.max(height, end), end, marks }
}

/** A strip from a receipt printer: each line's name above its figures. */
function strip(bill: Bill, width: number): Sheet {
  const marks: Mark[] = []
  const [left, right, size] = [10, width - 10, 10]
  let y = 30
  const write = (text: string, at: 'start' | 'middle' | 'end' = 'start', big = false) => {
    const x = { start: left, middle: width / 2, end: right }[at]
    marks.push({
      at: [x, y],
      text: fit(text, big ? 15 : size, right - left),
      size: big ? 15 : size,
      bold: big,
      align: at,
    })
  }
  const rule = () => {
    marks.push({ from: [left, y - 3], to: [right, y - 3], isDashed: true })
    y += 14
  }
  write(bill.shop, 'middle', true)
  y += 18
  write(bill.title, 'middle')
  for (const text of bill.head.flat()) {
    y += 16
    write(text)
  }
  y += 14
  rule()
  const figures = bill.columns.flatMap((column, at) => (column.align === 'start' || !at ? [] : [at]))
  const spots = figures.map((_, place) => left + ((place + 1) / figures.length) * (right - left))
  const figureRow = (row: string[]) => {
    for (const [place, at] of figures.entries())
      if (row[at]) marks.push({ at: [spots[place]!, y], text: row[at], size, align: 'end' })
    y += 17
  }
  for (const row of bill.rows) {
    const name = bill.columns.flatMap((column, at) => (column.align === 'start' && row[at] ? [row[at]] : []))
    write(name.join(' '))
    y += 14
    figureRow(row)
  }
  rule()
  write('合计')
  figureRow(bill.sums)
  for (const text of bill.foot.flat()) {
    write(text)
    y += 16
  }
  return { width, height: y + 10, end: y + 10, marks }
}

export interface Paper {
  paperWidth: number
  paperHeight: number
}

export const A4: Paper = { paperWidth: 210, paperHeight: 297 }

/** A picture needs no empty paper below the text, but should still look like a sheet. */
export const trimmed = (sheet: Sheet): Sheet => ({
  ...sheet,
  height: Math.min(sheet.height, Math.max(sheet.end, sheet.width * 1.2)),
})

/** A bill on the paper of its template. Paper without a height comes from a roll. */
export const billSheet = (bill: Bill, { paperWidth, paperHeight }: Paper): Sheet =>
  paperHeight
    ? page(bill, paperWidth * POINTS_PER_MM, paperHeight * POINTS_PER_MM)
    : strip(bill, paperWidth * POINTS_PER_MM)

/** Name, price and a barcode that scanners read. */
export function labelSheet(label: Label, { paperWidth, paperHeight }: Paper): Sheet {
  const [width, height] = [paperWidth * POINTS_PER_MM, (paperHeight || paperWidth * 0.75) * POINTS_PER_MM]
  const inner = width - 12
  const marks: Mark[] = [{ at: [6, 15], text: fit(label.name, 10, inner), size: 10, bold: true }]
  const price = label.price && `¥${label.price}`
  const spec = fit(label.spec, 8, inner - textWidth(price, 12) - 8)
  marks.push({ at: [6, 30], text: spec, size: 8 })
  marks.push({ at: [width - 6, 31], text: price, size: 12, bold: true, align: 'end' })
  const { bars, length } = barsOf(label.code)
  const unit = Math.min(inner / length, 1)
  const left = (width - length * unit) / 2
  for (const [at, bar] of bars)
    marks.push({ corner: [left + at * unit, 38], width: bar * unit, height: height - 38 - 14 })
  marks.push({ at: [width / 2, height - 5], text: fit(label.code, 8, inner), size: 8, align: 'middle' })
  return { width, height, end: height, marks }
}
