/** Last words of the names under which the service sends figures: `paidAmount`, `skuId`, `bizDate`. */
const FIGURES = new Set(
  (
    'id qty quantity stock amount balance cost debt deduct discount fee freight loss money paid payment price ' +
    'profit refund remain total value available credit count cnt views points rank sort size rate fraction charged ' +
    'date at time from to days status type state source classify by in out page copy pcopy ptype pwidth pheight ' +
    'width height top right bottom left mm decimals min max high low latest alert same only'
  ).split(' '),
)
/** Choices and switches: `isVoid`, `enableBatch`. */
const SWITCH = /^(?:is|has|hide|show|enable|allow|auto|include|exclude|merge|force|quoteRef|saveAs)[A-Z]/
/** Words that people write, and other texts that may be all digits. */
const TEXTS = new Set(
  'value attrValue goodsType incomeType expenseType paperType docType onlineState sessionId'.split(' '),
)

const known = new Map<string, boolean>()

/** Codes, names, phone and batch numbers are texts, whatever they look like. */
export function isFigure(name: string): boolean {
  let answer = known.get(name)
  if (answer === undefined) {
    const lastWord = /[A-Z]?[a-z]*$/.exec(name)?.[0].toLowerCase() ?? ''
    answer = !TEXTS.has(name) && (FIGURES.has(lastWord) || SWITCH.test(name))
    known.set(name, answer)
  }
  return answer
}

/** A number too long to be held exactly stays a text. */
function readFigure(text: string): number | string {
  if (!/^-?\d+(?:\.\d+)?$/.test(text)) return text
  const number = Number(text)
  return Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : text
}

/**
 * What a reply holds, as every page counts on it. A field sent as null counts as left out: the same defaults hold
 * for both. A row sent as null is none, unless the rows count by their place. Figures sent as texts become numbers,
 * switches sent as true and false 1 and 0.
 */
export function tidyReply<T>(value: T, keepsRows = false): T {
  return tidy(value, false, keepsRows) as T
}

function tidy(value: unknown, isNumber: boolean, keepsRows: boolean): unknown {
  if (typeof value === 'string') return isNumber ? readFigure(value) : value
  if (typeof value === 'boolean') return isNumber ? Number(value) : value
  if (Array.isArray(value)) {
    const rows = keepsRows ? value : value.filter((row) => row !== null)
    return rows.map((row) => tidy(row, isNumber, keepsRows))
  }
  if (value && typeof value === 'object') {
    const fields = value as Record<string, unknown>
    for (const [name, field] of Object.entries(fields)) {
      // A list of ids has their name in the plural; ids in one text, "5,7", stay a text when there is but one.
      const what = Array.isArray(field) ? name.replace(/s$/, '') : name
      if (field === null) delete fields[name]
      // Prices stand under the id of their level.
      else fields[name] = tidy(field, isFigure(what) || /^\d+$/.test(name), keepsRows)
    }
  }
  return value
}
