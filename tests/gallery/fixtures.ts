import { startServer } from '../../service/http'
import { test as base } from '../day'
import { signIn, type Server } from '../fixtures'
import { buildGallery } from './serve'

export { expect } from '@playwright/test'

interface Gallery {
  /** Opens one of the gallery's pages; nobody answers its calls. */
  open: (address: string) => Promise<void>
  /** At least so many in the catalogue: `test.use({ goods: 2000 })`. */
  goods: number
  /** A practice service of the test's own, started only for tests that ask for it. */
  server: Server
  /** Opens a page whose calls `server` answers, with the owner signed in. */
  openInShop: (address: string) => Promise<void>
}

/** Built once for each worker. */
export const test = base.extend<Gallery, { gallery: Awaited<ReturnType<typeof buildGallery>> }>({
  gallery: [async ({ playwright: _ }, use) => use(await buildGallery()), { scope: 'worker' }],
  open: ({ page, gallery }, use) => use((address) => gallery(page, address)),
  goods: [0, { option: true }],
  server: async ({ goods }, use) => {
    const server = await startServer({ goods })
    await use(server)
    await server.close()
  },
  openInShop: ({ page, gallery, server }, use) =>
    use(async (address) => {
      await signIn(page, server.service)
      await gallery(page, address, server)
    }),
})
