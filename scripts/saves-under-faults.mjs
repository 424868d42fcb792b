// Saves records through the screens: each under one random fault of the service and one random act of its user, with a
// second counter in every third. Compares what the user is left to believe with the books: nothing lost, doubled,
// undone or told wrongly.
//
//   node scripts/saves-under-faults.mjs --saves=1000 --phones=4 --seed=1 --kinds='sale,sale edited'
//
// Every save has a shop and a seed of its own: a finding is printed with what plays it again. `--plan` sets parts of
// what is drawn: --plan='{"fault":"reply lost","act":"waits"}'. The kinds stand in `saves/kinds`.
import './build.mjs'
import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { createServer } from 'vite'
import { findChromium } from './browser.mjs'
import { kinds } from './saves/kinds/index.mjs'
import { Phone } from './saves/phone.mjs'
import { chance, draw, tellPlan } from './saves/plan.mjs'
import { play, prepareShop } from './saves/play.mjs'

const { values: options } = parseArgs({
  options: {
    saves: { type: 'string', default: '1000' },
    phones: { type: 'string', default: '4' },
    seed: { type: 'string', default: String(Date.now() % 1e6) },
    kinds: { type: 'string', default: Object.keys(kinds).join() },
    plan: { type: 'string', default: '{}' },
  },
})
const [wanted, phones, firstSeed] = [options.saves, options.phones, options.seed].map(Number)
const names = options.kinds.split(',')
const unknown = names.filter((name) => !kinds[name])
if (unknown.length) throw new Error(`No kind ${unknown.join()}: there are ${Object.keys(kinds).join()}`)

const vite = await createServer({
  logLevel: 'error',
  server: { middlewareMode: true, ws: false },
  appType: 'custom',
})
const browser = await chromium.launch({ executablePath: findChromium() })
const counts = {}
let next = 0
let done = 0

async function save(seed) {
  const luck = chance(seed)
  const name = names[seed % names.length]
  const plan = { ...draw(name, kinds[name], luck), ...JSON.parse(options.plan) }
  const subject = {}
  const trail = []
  const open = (books) => prepareShop(books, plan.kind, subject)
  const phone = await Phone.open(browser, (path) => vite.ssrLoadModule(path), open)
  const wrong = await play(phone, plan, subject, luck, trail).catch((error) => [
    `broken: ${String(error).split('\n').slice(0, 4).join(' ')}`,
  ])
  await phone.close()
  for (const text of wrong.length ? wrong : ['right']) {
    const [word] = text.split(':')
    counts[word] = (counts[word] ?? 0) + 1
  }
  if (!wrong.length) return
  const fixed = options.plan === '{}' ? '' : ` --plan='${options.plan}'`
  console.log(`
${wrong.join('; ')}
  ${[tellPlan(plan), ...trail].join(' → ')}
  told: ${phone.told}
  again: node scripts/saves-under-faults.mjs --saves=1 --seed=${seed} --kinds='${name}'${fixed}`)
}

async function work() {
  while (next < wanted) {
    await save(firstSeed + next++)
    if (++done % 50 === 0) console.log(`\n${done} saves: ${JSON.stringify(counts)}`)
  }
}

console.log(`${wanted} saves from seed ${firstSeed}`)
const start = Date.now()
await Promise.all(Array.from({ length: phones }, work))
await browser.close()
await vite.close()
console.log(`\n${Math.round((Date.now() - start) / 1000)} s: ${JSON.stringify(counts)}`)
process.exit(counts.right === wanted ? 0 : 1)
