// How quick the built program is, on a phone-class processor:
//
//   node scripts/measure.mjs
//
// What has to stay quick joins `pages` with the tap that opens it.
import './build.mjs'
import { gzipSync } from 'node:zlib'
import { pathToFileURL } from 'node:url'
import { chromium } from '@playwright/test'
import { findChromium } from './browser.mjs'
import { root } from './setup.mjs'

/** A phone's processor is about four times as slow as the one that runs this. */
const SLOWER = 4
const TIMES = 7
const MANY = 200
const LINES = 500

/** By route: the page it is opened from, and what is tapped there. */
const pages = [
  { name: 'function menu', from: 'pages/index/index', tap: '全部', route: 'pages/index/feature-list' },
  { name: 'list', from: 'pages/index/index', tap: '客户', route: 'pages/customer/mgr' },
  { name: 'form', from: 'pages/customer/mgr', tap: '新增', route: 'pages/customer/form' },
  { name: 'detail', from: 'pages/customer/mgr', tap: '.party', route: 'pages/customer/detail' },
  { name: 'editor', from: 'pages/index/index', tap: '销售开单', route: 'pages/sales/sale-order-add' },
  { name: 'report', from: 'pages/analytics/analytics', tap: '销售统计', route: 'pages/analytics/sales-stat' },
]

process.env.PORT ??= '5297'
process.env.GOODS ??= '2000'
await import(pathToFileURL(`${root}/dist/service/main.js`).href)
const url = `http://127.0.0.1:${process.env.PORT}`

const browser = await chromium.launch({ executablePath: findChromium() })
const context = await browser.newContext({
  viewport: { width: 375, height: 812 },
  isMobile: true,
  hasTouch: true,
})
const page = await context.newPage()
const devtools = await context.newCDPSession(page)
await signIn()

const files = []
page.on('response', (response) => {
  const { pathname } = new URL(response.url())
  // The list of the other pages is fetched once home stands.
  if (/\.(js|css)$/.test(pathname) && !pathname.includes('/page-files-')) files.push(response)
})
await page.goto(url)
await onTop('pages/index/index')
const loaded = await Promise.all(files.map(async (file) => gzipSync(await file.body()).length))
const kilobytes = loaded.reduce((sum, size) => sum + size, 0) / 1024
console.log(`home tab stands after      ${kilobytes.toFixed(0)} KB of compressed script and style`)

await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
for (const { name, from, tap, route } of pages) {
  await reach(from)
  const times = []
  for (let time = 0; time < TIMES; time++) {
    times.push(await open(tap, route))
    await back(from)
  }
  const [first, ...later] = times
  const middle = later.toSorted((a, b) => a - b)[Math.floor(later.length / 2)]
  console.log(
    `${`${name} opens in`.padEnd(27)}${middle.toFixed(0)} ms, the first time in ${first.toFixed(0)} ms`,
  )
}

const typed = await typeAmong(LINES)
console.log(`a key in an editor's box    ${typed.toFixed(0)} ms with ${LINES} lines`)

const { middle: frame, longest } = await scrollGoods()
console.log(
  `a frame of scrolling        ${frame.toFixed(0)} ms through ${process.env.GOODS} goods, the longest ${longest.toFixed(0)} ms`,
)

await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
await reach('pages/customer/mgr')
await openMany(20)
const before = await readHeap()
await openMany(MANY)
const after = await readHeap()
console.log(
  `heap after ${MANY} more pages   ${after.heap} MB with ${after.nodes} nodes; before, ${before.heap} MB with ${before.nodes}`,
)

await browser.close()
process.exit()

/** The owner is in already, as on most mornings. */
async function signIn() {
  const body = new URLSearchParams({ mobile: '13800138000', password: 'abc12345', loginType: '1' })
  const headers = { 'mb-client-type': 'app' }
  const reply = await fetch(`${url}/tenant/auth/login`, { method: 'POST', body, headers })
  const { accessToken, refreshToken, ...user } = (await reply.json()).data
  const stored = {
    kivo_token: accessToken,
    kivo_refresh_token: refreshToken,
    kivo_user_info: JSON.stringify(user),
    kivo_home_guided: '1',
  }
  await page.addInitScript((items) => Object.assign(localStorage, items), stored)
}

function onTop(route) {
  return page.locator(`.page-frame[data-top][data-route="${route}"]`).waitFor()
}

/** A new start at this page, so that each begins alike. */
async function reach(route) {
  await page.goto('about:blank')
  await page.goto(`${url}/#/${route}`)
  await onTop(route)
  await page.waitForLoadState('networkidle')
}

/** From the tap until the new page is painted, in milliseconds. */
async function open(tap, route) {
  const top = page.locator('.page-frame[data-top]')
  const target = tap.startsWith('.') ? top.locator(tap).first() : top.getByText(tap, { exact: true }).first()
  const time = await target.evaluate(async (element, wanted) => {
    const frame = () => new Promise((resolve) => requestAnimationFrame(resolve))
    const isOpen = () => document.querySelector(`.page-frame[data-top][data-route="${wanted}"]`)
    element.scrollIntoView({ block: 'center' })
    const { left, top, width, height } = element.getBoundingClientRect()
    const control = document.elementFromPoint(left + width / 2, top + height / 2)
    const start = performance.now()
    control.click()
    while (!isOpen()) {
      if (performance.now() - start > 5000) throw new Error(`${wanted} doesn't open`)
      await frame()
    }
    // The frame in which it stands is on the glass when the next one begins.
    await frame()
    return performance.now() - start
  }, route)
  await page.waitForLoadState('networkidle')
  return time
}

async function back(route) {
  await page.goBack()
  await onTop(route)
}

/** From a key in the discount's box until everything that follows from it is laid out, in milliseconds. */
async function typeAmong(count) {
  await reach('pages/index/index')
  await page.evaluate((lines) => {
    const cart = Array.from({ length: lines }, (_, at) => ({
      ...{ key: `sale_sku_${at}_1`, docType: 'sale', skuId: 1e6 + at, goodsId: 1e6 + at, unitId: 1 },
      ...{
        name: `商品${at}`,
        specText: '大号-红色',
        unitName: '件',
        warehouseId: 1,
        qty: 1 + (at % 9),
        price: 9.9,
      },
    }))
    localStorage.setItem('scan_cart_sale', JSON.stringify(cart))
  }, count)
  await open('销售开单', 'pages/sales/sale-order-add')
  const box = page.locator('.page-frame[data-top]').getByRole('textbox', { name: '整单折扣' })
  await box.focus()
  return box.evaluate(async (input) => {
    const times = []
    for (let at = 0; at < 60; at++) {
      await new Promise((resolve) => setTimeout(resolve, 30))
      const start = performance.now()
      input.value = String(50 + (at % 45))
      input.dispatchEvent(new Event('input', { bubbles: true }))
      await new Promise((resolve) => queueMicrotask(() => queueMicrotask(resolve)))
      void document.body.offsetHeight
      times.push(performance.now() - start)
    }
    return times.toSorted((a, b) => a - b)[30]
  })
}

/** A thumb that flicks through the goods to be picked: what each frame takes, in milliseconds. */
async function scrollGoods() {
  // Goods have photos. The practice shop's are drawings, each of which a browser lays out like a page of its own.
  const photo = await page.screenshot({ type: 'jpeg' })
  await page.route('**/upload/goods/*', (route) => route.fulfill({ contentType: 'image/jpeg', body: photo }))
  await reach('pages/sales/sale-order-add')
  const top = page.locator('.page-frame[data-top]')
  await top.getByRole('button', { name: '选择商品' }).click()
  const card = top.locator('.goods-picker').getByLabel('增加').first()
  await card.waitFor()
  await page.waitForLoadState('networkidle')
  return card.evaluate(async (element) => {
    let area = element.parentElement
    while (!/auto|scroll/.test(getComputedStyle(area).overflowY)) area = area.parentElement
    const times = []
    for (let at = 0; at < 300; at++) {
      const start = performance.now()
      area.scrollTop += 160
      await new Promise((resolve) => requestAnimationFrame(resolve))
      times.push(performance.now() - start)
    }
    const sorted = times.toSorted((a, b) => a - b)
    return { middle: sorted[150], longest: sorted.at(-1) }
  })
}

async function openMany(count) {
  for (let opened = 0; opened < count; opened += 2) {
    for (const [tap, route] of [
      ['新增', 'pages/customer/form'],
      ['.party', 'pages/customer/detail'],
    ]) {
      await open(tap, route)
      await back('pages/customer/mgr')
    }
  }
}

async function readHeap() {
  await page.waitForTimeout(1000)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  const { nodes } = await devtools.send('Memory.getDOMCounters')
  return { heap: (usedSize / 1024 / 1024).toFixed(1), nodes }
}
