// Everything that must hold: types, lint, format, unit tests, and the browser tests on the built program.
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync } from 'node:fs'
import { ensureInstalled } from './setup.mjs'

await ensureInstalled()
// Without a language Chromium picks no file from a folder with a Chinese name.
const env = { ...process.env, TZ: 'Asia/Shanghai', LC_ALL: 'C.UTF-8' }
mkdirSync('dist/reports', { recursive: true })

/** Runs one tool; its output is shown when it is done, so that parallel ones stay readable. */
function task(name, command, args, extra = {}) {
  return new Promise((resolve) => {
    const started = Date.now()
    const child = spawn(command, args, { env: { ...env, ...extra }, shell: process.platform === 'win32' })
    let output = ''
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`)
      if (code !== 0) console.log(output)
      resolve(code === 0)
    })
  })
}

const units = 'dist/reports/unit.json'
const browser = 'dist/reports/browser.json'

const checks = [
  task('types', 'npx', ['vue-tsc', '--noEmit']),
  task('lint', 'npx', ['oxlint', '--deny-warnings']),
  task('format', 'npx', ['prettier', '--check', '--log-level', 'warn', '.']),
  task('unit tests', 'npx', [
    'vitest',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile=${units}`,
  ]),
  task('build', 'node', ['scripts/build.mjs']).then(
    (built) =>
      built && task('browser tests', 'npx', ['playwright', 'test', '--retries=1'], { TEST_REPORT: browser }),
  ),
]
const passed = (await Promise.all(checks)).every(Boolean)

const read = (file) => {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return null
  }
}
const findFlaky = ({ suites = [], specs = [] }) => [
  ...specs
    .filter(({ tests }) => tests.some(({ status }) => status === 'flaky'))
    .map(({ title }) => `“${title}”`),
  ...suites.flatMap(findFlaky),
]
const unit = read(units)
const stats = read(browser)?.stats
const good = (unit?.numPassedTests ?? 0) + (stats?.expected ?? 0) + (stats?.flaky ?? 0)
const bad = (unit?.numFailedTests ?? 0) + (stats?.unexpected ?? 0)
// Each of these is worth a look: what fails once is either a test in a hurry or a fault that comes and goes.
if (stats?.flaky) console.log(`\nPassed at the second try: ${findFlaky(read(browser)).join(', ')}`)
console.log(`\n${good} passed, ${passed ? bad : Math.max(bad, 1)} failed`)
process.exit(passed ? 0 : 1)
