import { test as base, expect, type Locator, type Page } from '@playwright/test'
import { startServer } from '../service/http'

type Server = Awaited<ReturnType<typeof startServer>>

/** The program in a phone, on books of its own. */
export class Phone {
  constructor(
    readonly page: Page,
    readonly server: Server,
  ) {}

  get service(): Server['service'] {
    return this.server.service
  }

  /** The page that the user sees; those beneath stay in the document. */
  get top(): Locator {
    return this.page.locator('.page-frame[data-top]')
  }

  async open(address = '') {
    await this.page.goto(`${this.server.url}/${address && `#/${address}`}`)
  }

  async expectPage(route: string) {
    await expect(this.top).toHaveAttribute('data-route', route)
  }

  back() {
    return this.page.goBack()
  }
}

export const test = base.extend<{ phone: Phone }>({
  phone: async ({ page }, use) => {
    const server = await startServer({ port: 0, clientDir: process.env.CLIENT_DIR || 'dist/client' })
    await use(new Phone(page, server))
    await server.close()
  },
})

export { expect }
