// Installs what package-lock.json names when that is missing or out of date.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
process.chdir(root)

// On any other the bundler fails, and packages installed there don't run on a newer one either.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
if (!(major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19))) {
  console.error(`This needs Node.js 20.19+ or 22.12+, and runs on ${process.versions.node}.`)
  process.exit(1)
}

const digest = (content) => createHash('sha256').update(content).digest('hex')
const lock = join(tmpdir(), `installing-${digest(root)}`)

function isLocked() {
  try {
    // Whoever holds it for long was killed, and another program has his number by now.
    const isNew = Date.now() - statSync(lock).mtimeMs < 600_000
    return isNew && process.kill(Number(readFileSync(lock, 'utf8')), 0)
  } catch {
    // Whoever held it has ended.
    return false
  }
}

/** Two that install at once take each other's packages away: the later one waits. */
function takeTurn() {
  for (;;) {
    try {
      return writeFileSync(lock, String(process.pid), { flag: 'wx' })
    } catch (error) {
      if (error.code !== 'EEXIST') throw error
    }
    if (isLocked()) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300)
    else rmSync(lock, { force: true })
  }
}

const stay = () => {}

export function ensureInstalled() {
  const wanted = digest(readFileSync('package-lock.json'))
  const mark = 'node_modules/.installed-lock'
  const isInstalled = () => existsSync(mark) && readFileSync(mark, 'utf8') === wanted
  if (isInstalled()) return
  console.log('Installing packages…')
  takeTurn()
  if (!isInstalled()) {
    // After ctrl-C npm tidies up for some seconds: this run ends with it, so that the next doesn't meet it.
    process.on('SIGINT', stay)
    run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'])
    process.off('SIGINT', stay)
    writeFileSync(mark, wanted)
  }
  rmSync(lock, { force: true })
}

export function run(command, args, options = {}) {
  const result = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (result.error) throw result.error
  if (result.status !== 0) process.exit(result.status ?? 1)
}
