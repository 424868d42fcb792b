/*
 * Writes sheets of lines, bars and texts as a PDF by hand. toPdf collects the objects, has draw
 * turn each sheet's marks into drawing operators, and joins everything with a table of offsets.
 * Text goes through runsOf, which splits it by font and measures it. The output is all ASCII, and
 * lengths and offsets count on that.
 */
import type { Mark, Sheet } from './sheet'

/** Widths of Helvetica's characters from the blank to the tilde, in thousandths of the size. */
const WIDTHS = (
  '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 ' +
  '278 278 584 584 584 556 1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 667 778 722 667 ' +
  '611 722 667 944 667 667 611 278 278 278 469 556 333 556 556 500 556 556 278 556 556 222 222 500 222 833 ' +
  '556 556 556 556 333 500 278 556 500 722 500 500 500 334 260 334 584'
)
  .split(' ')
  .map(Number)

/** Chinese goes out in a font that readers have, the rest in Helvetica: so nothing is embedded. */
function runsOf(text: string) {
  return [...text.matchAll(/[ -~]+|[^ -~]+/g)].map(([run]) => {
    const isLatin = run >= ' ' && run[0]! <= '~'
    const codes = [...run].map((character) => character.codePointAt(0) ?? 32)
    // Width in multiples of the font size: "AB1" is 667 + 667 + 556 thousandths, so 1.89, or 18.9
    // at size 10. A character outside Latin counts as 1.
    const width = isLatin ? codes.reduce((sum, code) => sum + WIDTHS[code - 32]!, 0) / 1000 : codes.length
    // Helvetica takes one byte for a character, the Chinese font two, hence 2 or 4 hex digits.
    const hex = (code: number) => code.toString(16).padStart(isLatin ? 2 : 4, '0')
    // The encoding of the Chinese font ends with the first 65,536 characters.
    const bytes = codes.map((code) => hex(code > 0xffff || code < 32 ? 0x25a1 : code)).join('')
    return { isLatin, width, bytes }
  })
}

function draw(mark: Mark, height: number) {
  // Sheets measure downwards from the top, PDF upwards from the bottom: on a page 842 high, y 20
  // becomes 822.
  const point = ([x, y]: readonly [number, number]) => `${x.toFixed(2)} ${(height - y).toFixed(2)}`
  if ('from' in mark) {
    return `[${mark.isDashed ? '4 3' : ''}] 0 d ${point(mark.from)} m ${point(mark.to)} l S`
  }
  if ('corner' in mark) {
    // The operator "re" draws upwards from the lower left corner, so the bar's height is added to
    // y first.
    const [x, y] = mark.corner
    return `${point([x, y + mark.height])} ${mark.width.toFixed(3)} ${mark.height.toFixed(2)} re f`
  }
  const { at, text, size, bold, align = 'start' } = mark
  const runs = runsOf(text)
  const width = runs.reduce((sum, run) => sum + run.width, 0) * size
  // Alignment needs the width of all runs together, as PDF text just starts at a point and runs
  // on.
  const x = at[0] - { start: 0, middle: width / 2, end: width }[align]
  const shown = runs.map(({ isLatin, bytes }) => {
    // Bold Chinese is drawn with an outline of its own colour.
    const font = isLatin ? `/${bold ? 'F2' : 'F1'} ${size} Tf 0 Tr` : `/F3 ${size} Tf ${bold ? 2 : 0} Tr`
    return `${font} <${bytes}> Tj`
  })
  return `BT ${point([x, at[1]])} Td ${shown.join(' ')} ET`
}

/** A small PDF with a page for each sheet. */
export function toPdf(sheets: Sheet[]) {
  const objects: string[] = []
  // push returns the new length, which is the object's number, as PDF objects count from 1 here.
  const add = (body: string) => objects.push(body)
  const latin = (name: string) =>
    add(`<</Type/Font/Subtype/Type1/BaseFont/${name}/Encoding/WinAnsiEncoding>>`)
  // 1 is the catalogue, 2 the list of pages: both name objects that come later.
  add('<</Type/Catalog/Pages 2 0 R>>')
  // Holds place 2 until the pages have numbers; adding anything before it would break the fixed "2
  // 0 R".
  const pagesAt = objects.push('') - 1
  const fonts = [latin('Helvetica'), latin('Helvetica-Bold')]
  const descriptor = add(
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 4/FontBBox[-25 -254 1000 880]/ItalicAngle 0/Ascent 880/Descent -120/CapHeight 880/StemV 60>>',
  )
  const descendant = add(
    `<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>/DW 1000/FontDescriptor ${descriptor} 0 R>>`,
  )
  fonts.push(
    add(
      `<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[${descendant} 0 R]>>`,
    ),
  )
  // The order of fonts gives the names draw uses: F1 plain, F2 bold, F3 Chinese.
  const resources = `<</Font<<${fonts.map((id, place) => `/F${place + 1} ${id} 0 R`).join('')}>>>>`
  const pages = sheets.map(({ width, height, marks }) => {
    const stream = ['.4 w', ...marks.map((mark) => draw(mark, height))].join('\n')
    const content = add(`<</Length ${stream.length}>>stream\n${stream}\nendstream`)
    const box = `[0 0 ${width.toFixed(2)} ${height.toFixed(2)}]`
    return add(`<</Type/Page/Parent 2 0 R/MediaBox${box}/Resources${resources}/Contents ${content} 0 R>>`)
  })
  objects[pagesAt] = `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((id) => `${id} 0 R`).join(' ')}]>>`

  let file = '%PDF-1.4\n'
  const places = objects.map((body, place) => {
    // The table needs byte offsets; string length serves because each character is one byte.
    const at = file.length
    file += `${place + 1} 0 obj\n${body}\nendobj\n`
    // An entry must be exactly 20 bytes, so the blank before the line break has to stay.
    return `${String(at).padStart(10, '0')} 00000 n \n`
  })
  // One more than the objects written, for the free entry 0 that heads the table.
  const size = objects.length + 1
  const end = file.length
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}`
  return `${file}trailer\n<</Size ${size}/Root 1 0 R>>\nstartxref\n${end}\n%%EOF\n`
}
