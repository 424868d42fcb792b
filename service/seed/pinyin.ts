const collator = new Intl.Collator('zh-CN')
/** The first character of each initial in the order of pinyin. */
const FIRSTS = [...'阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥扨它穵夕丫帀']
const LETTERS = [...'abcdefghjklmnopqrstwxyz']

function initial(character: string) {
  if (!/[\u4e00-\u9fff]/.test(character)) return character.toLowerCase()
  const next = FIRSTS.findIndex((first) => collator.compare(first, character) > 0)
  return LETTERS[(next < 0 ? FIRSTS.length : next) - 1] ?? ''
}

const known = new Map<string, string>()

/** How people type names in a hurry: 可乐 is kl. */
export function initials(text: string): string {
  let result = known.get(text)
  if (result === undefined) known.set(text, (result = [...text].map(initial).join('')))
  return result
}
