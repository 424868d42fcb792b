// Finds a Chromium for tests and pictures; on Debian, as root, installs one when there is none.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The shell draws for no screen: tests take half the time in it. */
const SHELL = 'chromium-headless-shell'
const NAMES = [SHELL, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

function onPath() {
  for (const name of NAMES) {
    for (const folder of (process.env.PATH ?? '').split(delimiter)) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {
        // Not here.
      }
    }
  }
  return ''
}

export function findChromium() {
  const found = process.env.CHROMIUM_PATH || onPath()
  if (found) return found
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.log('Installing Chromium…')
    const apt = (...args) =>
      spawnSync('apt-get', ['-qq', ...args], { stdio: ['ignore', 'ignore', 'inherit'] })
    apt('update')
    for (const name of [SHELL, 'chromium']) {
      apt('install', '-y', '--no-install-recommends', name)
      const installed = onPath()
      if (installed) return installed
    }
  }
  console.error('The browser tests need Chromium: install it, or name its file in CHROMIUM_PATH.')
  process.exit(1)
}
