/*
 * Turns a sheet's list of marks into one SVG string. toSvg tells the kind of a mark by the
 * property it carries, rounds its coordinates, escapes its text and joins the elements in the
 * order of the marks, so a later mark is painted over an earlier one.
 */
import type { Sheet } from './sheet'

const NAMES: Record<string, string> = { '&': 'amp', '<': 'lt', '>': 'gt', '"': 'quot' }

/** Texts come from documents: no character of theirs is markup, and none is left that XML refuses. */
const escape = (text: string) =>
  text
    // oxlint-disable-next-line no-control-regex
    .replace(/[\u0000-\u001f\ufffe\uffff]/g, ' ')
    .replace(/[&<>"]/g, (character) => `&${NAMES[character]};`)

const round = (value: number) => Number(value.toFixed(2))

/** The sheet as a picture, `scale` pixels for each point. */
export function toSvg({ width, height, marks }: Sheet, scale = 1) {
  const body = marks.map((mark) => {
    if ('from' in mark) {
      const dashes = mark.isDashed ? ' stroke-dasharray="4 3"' : ''
      return `<path d="M${mark.from.map(round).join(' ')}L${mark.to.map(round).join(' ')}"${dashes}/>`
    }
    if ('corner' in mark) {
      // Bars keep three decimals where lines and texts get two, because their widths carry the
      // code: a bar 0.7333 wide becomes 0.733 and not 0.73.
      const [x, y] = mark.corner.map((value) => value.toFixed(3))
      return `<rect x="${x}" y="${y}" width="${mark.width.toFixed(3)}" height="${round(mark.height)}"/>`
    }
    const { at, text, size, bold, align = 'start' } = mark
    const weight = bold ? ' font-weight="700"' : ''
    return `<text x="${round(at[0])}" y="${round(at[1])}" font-size="${size}" text-anchor="${align}"${weight}>${escape(text)}</text>`
  })
  const [w, h] = [round(width), round(height)]
  // Scale touches width and height alone. The viewBox stays in points, so a sheet 200 wide at
  // scale 2 fills 400 pixels with its coordinates unchanged.
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${round(w * scale)}" height="${round(h * scale)}" viewBox="0 0 ${w} ${h}">`,
    `<rect width="${w}" height="${h}" fill="#fff"/>`,
    '<g fill="#111" stroke-width=".7" font-family="\'Noto Sans CJK SC\', \'PingFang SC\', \'Microsoft YaHei\', sans-serif">',
    '<style>path{stroke:#333;fill:none}text{font-variant-numeric:tabular-nums}</style>',
    ...body,
    '</g></svg>',
  ].join('')
}
