import { test as base } from '@playwright/test'
import { startServer, type ServerOptions } from '../../service/http'
import { signIn, type Server } from '../fixtures'
import { buildGallery } from './serve'

export { expect } from '@playwright/test'

interface Gallery {
  /** Opens one of the gallery's pages; nobody answers its calls. */
  open: (address: string) => Promise<void>
  /** What the practice service begins with: `test.use({ books: { goods: 2000 } })`. */
  books: ServerOptions
  /** A practice service of the test's own, started only for tests that ask for it. */
  server: Server
  /** Opens a page whose calls `server` answers, with the owner signed in. */
  openInShop: (address: string) => Promise<void>
}

/** Built once for each worker. */
export const test = base.extend<Gallery, { gallery: Awaited<ReturnType<typeof buildGallery>> }>({
  gallery: [async ({ playwright: _ }, use) => use(await buildGallery()), { scope: 'worker' }],
  open: ({ page, gallery }, use) => use((address) => gallery(page, address)),
  books: [{}, { option: true }],
  server: async ({ books }, use) => {
    const server = await startServer(books)
    await use(server)
    await server.close()
  },
  openInShop: ({ page, gallery, server }, use) =>
    use(async (address) => {
      await signIn(page, server.service)
      await gallery(page, address, server)
    }),
})
