/** Receipt printers read GBK, which browsers decode but don't encode: the table is read off their decoder. */
let codes: Map<string, [number, number]> | undefined

function readCodes() {
  const table = new Map<string, [number, number]>()
  const decoder = new TextDecoder('gbk')
  for (let lead = 0x81; lead <= 0xfe; lead++) {
    for (let trail = 0x40; trail <= 0xfe; trail++) {
      const letter = decoder.decode(new Uint8Array([lead, trail]))
      if ([...letter].length === 1 && letter !== '\ufffd' && !table.has(letter))
        table.set(letter, [lead, trail])
    }
  }
  return table
}

/** A letter that the printer lacks becomes "?". Control characters would be taken for commands: they are dropped. */
export function encodePrinterText(text: string): Uint8Array {
  codes ??= readCodes()
  const bytes: number[] = []
  for (const letter of text) {
    const code = letter.codePointAt(0) ?? 0
    if (letter === '\n' || (code >= 0x20 && code < 0x7f)) bytes.push(code)
    else if (code >= 0xa0) bytes.push(...(codes.get(letter === '¥' ? '￥' : letter) ?? [0x3f]))
  }
  return new Uint8Array(bytes)
}

/** Chinese letters take two columns, and so does all else that isn't plain ASCII, "×" included. */
const columnsOf = (letter: string) => (letter >= ' ' && letter <= '~' ? 1 : 2)

export const countColumns = (text: string): number =>
  [...text].reduce((sum, letter) => sum + columnsOf(letter), 0)

const isFigure = (letter: string | undefined) => letter !== undefined && /[\d.,-]/.test(letter)

/** Where a line that is too long breaks: at its double blank, else before the figure that would be torn. */
function findBreak(letters: string[], width: number, indent: number): number {
  let fitting = 0
  for (let columns = 0; fitting < letters.length; fitting++) {
    columns += columnsOf(letters[fitting]!)
    if (columns > width) break
  }
  for (let at = fitting; at > indent + 1; at--) if (letters[at] === ' ' && letters[at - 1] === ' ') return at
  let start = fitting
  while (isFigure(letters[start]) && isFigure(letters[start - 1])) start--
  return start > indent ? start : fitting
}

function fitLine(line: string, width: number): string {
  if (countColumns(line) <= width) return line
  const blanks = /^ */.exec(line)![0]
  // Behind more of them nothing would fit.
  const indent = blanks.slice(0, width / 2)
  const rows: string[] = []
  let rest = indent + line.slice(blanks.length)
  while (countColumns(rest) > width) {
    const letters = [...rest]
    const at = findBreak(letters, width, indent.length)
    rows.push(letters.slice(0, at).join('').trimEnd())
    rest = indent + letters.slice(at).join('').trimStart()
  }
  return [...rows, rest].join('\n')
}

/** Breaks what is too long for the paper's width, so that an amount is never cut in two. */
export const fitToPaper = (text: string, width: number): string =>
  text
    .split('\n')
    .map((line) => fitLine(line, width))
    .join('\n')
