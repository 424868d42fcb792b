import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { build, type Rolldown } from 'vite'
import type { Server } from '../fixtures'
import { takeTime } from '../taps'

const types: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  wasm: 'application/wasm',
  webp: 'image/webp',
}
const origin = 'https://gallery.test'

/** The component pages, built in memory. */
export async function buildGallery() {
  const built = (await build({
    logLevel: 'error',
    build: {
      write: false,
      reportCompressedSize: false,
      rolldownOptions: { input: 'tests/gallery/index.html' },
    },
  })) as Rolldown.RolldownOutput
  const files = new Map(
    built.output.map((file) => [
      `/${file.fileName}`,
      Buffer.from(file.type === 'chunk' ? file.code : file.source),
    ]),
  )

  /**
   * Opens one of `pages/`, with its query. A secure origin, as the camera wants it. Calls of the service go
   * to `server`; without one they find nobody.
   */
  return async function open(page: Page, address: string, server?: Server) {
    // Nothing comes from anywhere else, the decoder's program included.
    await page.route('**', (route) => route.abort())
    await page.route(`${origin}/**`, async (route) => {
      const { pathname, search } = new URL(route.request().url())
      if (server?.service.handles(pathname + search)) {
        const response = await route.fetch({ url: server.url + pathname + search }).catch(() => null)
        if (!response) return route.abort()
        // A test may end between the reply and here: nobody waits for it any more.
        return route.fulfill({ response }).catch(() => {})
      }
      const body = files.get(pathname) ?? (await readFile(`public${pathname}`).catch(() => null))
      const contentType = types[pathname.split('.').pop() ?? '']
      return route.fulfill(body ? { body, contentType } : { status: 404 })
    })
    await page.addInitScript(takeTime)
    await page.goto(`${origin}/tests/gallery/index.html#/${address}`)
  }
}
