import { beforeEach, expect, test } from 'vitest'
import { firePageEvent, goBack, openUrl, relaunch, setUpPages, topPage, type Page } from '@/platform/pages'
import { isReturnedToPage, rememberPageDepth } from './page-return'

const shown: string[] = []
const seen = new WeakSet<Page>()

/** Every page asks as the lists do: when it is shown, and remembers when it is hidden. */
setUpPages({
  findSettings: (route) => ({ route, dialogPage: route === 'ask' }),
  loadComponent: () => Promise.resolve({}),
  onFailure(_, error) {
    throw error
  },
  onTopChange(page) {
    if (seen.has(page)) return
    seen.add(page)
    page.handlers.hide.push(rememberPageDepth)
    page.handlers.show.push(() => shown.push(`${page.route} ${isReturnedToPage() ? 'again' : 'anew'}`))
    firePageEvent(page, 'show')
  },
})

beforeEach(async () => {
  await relaunch('/home')
  shown.length = 0
})

test('a page knows whether it is returned to; one opened anew never is', async () => {
  await openUrl('/list')
  await openUrl('/detail')
  await openUrl('/form')
  await goBack()
  await goBack()
  await goBack()
  await openUrl('/list')
  expect(shown).toEqual([
    'list anew',
    'detail anew',
    'form anew',
    'detail again',
    'list again',
    'home again',
    'list anew',
  ])
})

test('coming to the front is a return, going back several pages too', async () => {
  await openUrl('/list')
  firePageEvent(topPage(), 'hide')
  firePageEvent(topPage(), 'show')
  await openUrl('/detail')
  await openUrl('/form')
  await goBack(2)
  expect(shown).toEqual(['list anew', 'list again', 'detail anew', 'form anew', 'list again'])
})
