// Installs what package-lock.json names when that is missing or out of date.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
process.chdir(root)

// On any other the bundler fails, and packages installed there don't run on a newer one either.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
if (!(major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19))) {
  console.error(`This needs Node.js 20.19+ or 22.12+, and runs on ${process.versions.node}.`)
  process.exit(1)
}

/** Names the process that installs or builds. */
const lock = 'dist/lock'

function isTaken() {
  try {
    const holder = Number(readFileSync(lock, 'utf8'))
    // Whoever was killed left it, and another program has his number by now: in a restarted container this one.
    const isNew = Date.now() - statSync(lock).mtimeMs < 600_000
    return isNew && holder !== process.pid && process.kill(holder, 0)
  } catch {
    // Whoever held it has ended.
    return false
  }
}

/** Two that install or build at once take each other's files away: the later one waits. */
export async function inTurn(work) {
  const own = String(process.pid)
  mkdirSync('dist', { recursive: true })
  do {
    while (isTaken()) await wait(300)
    // Of several that find it free the last to write has it.
    writeFileSync(lock, own)
    await wait(100)
  } while (readFileSync(lock, 'utf8') !== own)
  await work()
  rmSync(lock, { force: true })
}

export async function ensureInstalled() {
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
  const mark = 'node_modules/.installed-lock'
  const isInstalled = () => existsSync(mark) && readFileSync(mark, 'utf8') === wanted
  if (isInstalled()) return
  console.log('Installing packages…')
  await inTurn(async () => {
    if (isInstalled()) return
    const args = ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']
    const npm = spawn('npm', args, { stdio: 'inherit', shell: process.platform === 'win32' })
    // It goes on when this run is killed: the next waits for it.
    writeFileSync(lock, String(npm.pid))
    const ended = once(npm, 'exit')
    // After ctrl-C it tidies up for some seconds, and this run ends with it.
    process.once('SIGINT', () => ended.then(() => process.exit(130)))
    const [status] = await ended
    if (status !== 0) process.exit(status ?? 1)
    writeFileSync(mark, wanted)
  })
}
