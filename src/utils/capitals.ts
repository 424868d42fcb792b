const DIGITS = '零壹贰叁肆伍陆柒捌玖'
const PLACES = ['', '拾', '佰', '仟']
const GROUPS = ['', '万', '亿', '兆']

/** Up to four digits; one "零" stands for a run of zeros between others. */
function writeGroup(value: number): string {
  let text = ''
  let isGap = false
  for (let place = 3; place >= 0; place--) {
    const digit = Math.floor(value / 10 ** place) % 10
    if (digit) text += (isGap && text ? '零' : '') + DIGITS[digit] + PLACES[place]
    isGap = !digit
  }
  return text
}

function writeYuan(yuan: number): string {
  let text = ''
  let isGap = false
  for (let group = GROUPS.length - 1; group >= 0; group--) {
    const value = Math.floor(yuan / 10000 ** group) % 10000
    if (value) text += (text && (isGap || value < 1000) ? '零' : '') + writeGroup(value) + GROUPS[group]
    isGap = !value
  }
  return text || '零'
}

/** An amount in the financial capitals that can't be altered by a stroke. */
export function formatAmountInCapitals(amount: number): string {
  if (Number.isNaN(amount)) return ''
  if (amount === 0) return '零元整'
  if (amount < 0) return `负${formatAmountInCapitals(-amount)}`
  const cents = Math.round(amount * 100)
  const jiao = Math.floor(cents / 10) % 10
  const fen = cents % 10
  const yuan = `${writeYuan(Math.floor(cents / 100))}元`
  if (!jiao && !fen) return `${yuan}整`
  return yuan + (jiao ? `${DIGITS[jiao]}角` : '零') + (fen ? `${DIGITS[fen]}分` : '')
}
