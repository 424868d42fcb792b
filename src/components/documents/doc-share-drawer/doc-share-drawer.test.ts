/*
 * Checks document sharing from the first request for a card code to the texts, paths, names and
 * templates around it. Picture handling and createShareCode are faked, so no picture is resized
 * and no code ever arrives. The offer helper plays the chat and records each picture put to it,
 * while the sizes map, emptied before each test, sets how large a thumbnail seems.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { PrintTemplate } from '@/api/records'
import { pickTemplateId } from '@/components/printing/templates'
import { buildFileName, mapShareError, runShareAction, shareCardWithCover } from './share-actions'
import { buildCardPath, useShareDrawer } from './share-drawer'

const sizes = new Map<string, number>()
// Width 400 fails to resize, so the cover test sees one broken size being skipped. A picture
// missing from the map counts as 0 bytes and passes the limit.
vi.mock('@/platform/pictures', () => ({
  resizePicture: (_: string, width: number, height: number) =>
    width === 400 ? Promise.reject(new Error('compress')) : Promise.resolve(`${width}x${height}`),
  readFileSize: (path: string) => Promise.resolve(sizes.get(path) ?? 0),
}))
beforeEach(() => sizes.clear())

/**
 * Never settles, so the card stays without a path. It is hoisted because the mock factory below
 * can run before this module's ordinary constants are set.
 */
const createShareCode = vi.hoisted(() => vi.fn(() => new Promise(() => {})))
vi.mock('@/api/sharing', async (load) => ({ ...(await load<object>()), createShareCode }))

test('whoever sends a card before its code has come asks for one anew', async () => {
  const doc = {
    docTitle: '销售单',
    partyName: '',
    totalLabel: '',
    totalText: '',
    itemCountText: '',
    orderNo: '',
  }
  const kind = { shopName: '', docType: 'sale_order', shareDocType: '', currentTemplateId: 1 }
  const props = {
    ...doc,
    ...kind,
    visible: true,
    orderId: 7,
    shareToken: 'a',
    templates: [{} as PrintTemplate],
  }
  // onScopeDispose needs a surrounding scope. With visible true the drawer opens at once and asks
  // for its first code; the given token and template spare it those requests.
  const drawer = effectScope().run(() => useShareDrawer(props, () => {}))!
  expect(createShareCode).toHaveBeenCalledTimes(1)
  await runShareAction(drawer, props)
  expect(createShareCode).toHaveBeenCalledTimes(2)
})

/** A chat program that takes these pictures only; gives what it was offered. */
async function offer(cover: string, taken: string[]) {
  const offered: string[] = []
  const outcome = await shareCardWithCover(cover, (picture) => {
    offered.push(picture)
    return taken.includes(picture) ? Promise.resolve() : Promise.reject(new Error('4000505'))
  }).catch((error: Error) => error.message)
  return { offered, outcome }
}

test('a card goes out with the first cover that the chat takes, at last without one', async () => {
  expect(await offer('cover', ['cover'])).toEqual({ offered: ['cover'], outcome: undefined })
  // One byte too many keeps 480x384 from being offered; 440x352, exactly at the limit, still is.
  sizes.set('480x384', 30001).set('440x352', 30000)
  expect(await offer('cover', ['440x352'])).toEqual({ offered: ['cover', '440x352'], outcome: undefined })
  // 400x320 is absent because its resizing failed. The last try, without a cover, passes its error
  // on.
  expect(await offer('cover', [])).toEqual({
    offered: ['cover', '440x352', '360x288', '320x256', '280x224', ''],
    outcome: '4000505',
  })
  expect(await offer('', [''])).toEqual({ offered: [''], outcome: undefined })
})

// An Error shows its text through String(), a plain object only through its JSON, so both forms
// appear here.
test.each([
  [new Error('not installed'), '请先安装微信'],
  [{ errCode: 4000510 }, '请先安装微信'],
  [new Error('invalid appId'), 'App 未配置微信分享（AppID）'],
  [{ code: 4000506 }, '微信不支持该分享类型'],
  ['4000511', '微信分享失败，请重试'],
  [404, '分享失败，请确认已安装微信'],
  [null, '分享失败，请确认已安装微信'],
])('the failure %o is told as "%s"', (error, message) => {
  expect(mapShareError(error)).toBe(message)
})

test.each([
  ['ab', '', '/pages/share/doc?c=ab&from=app'],
  ['a&b', '', '/pages/share/doc?c=a%26b&from=app'],
  ['ab', '/s/ab', '/s/ab?from=app'],
  ['ab', '/s?c=ab&from=app', '/s?c=ab&from=app'],
  ['', '', ''],
])('the code %j with the path %j opens %s', (code, path, expected) => {
  expect(buildCardPath(code, path)).toBe(expected)
})

test('a PDF is named after its document, in letters that every phone can store', () => {
  const long = '销'.repeat(50)
  expect(buildFileName({ docTitle: long, orderNo: 'XS/1:2', orderId: 7 }, '.pdf')).toBe(
    `${long.slice(0, 40)}-XS-1-2.pdf`,
  )
  expect(buildFileName({ docTitle: '', orderNo: '', orderId: 7 }, '.pdf')).toBe('单据-7.pdf')
})

test('returns prefer a template of their own, others the default one', () => {
  const template = (id: number, name: string, isDefault = 0) => ({ id, name, isDefault }) as PrintTemplate
  const templates = [template(1, '销售单'), template(2, '销售单A5', 1), template(3, '退货单')]
  // The return template wins over the default, number 2; without one, the list's remaining
  // template is taken.
  expect(pickTemplateId(templates, 'sale_return')).toBe(3)
  expect(pickTemplateId(templates, 'sale_order')).toBe(2)
  expect(pickTemplateId(templates.slice(0, 1), 'sale_return')).toBe(1)
  expect(pickTemplateId([], 'sale_order')).toBe(0)
})
