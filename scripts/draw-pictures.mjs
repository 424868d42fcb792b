// Draws the pictures under public/static from the icon set, so that every icon has one line weight.
// Run it after changing a table: node scripts/draw-pictures.mjs
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'
import { createSSRApp, h } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { findChromium } from './browser.mjs'

const ACCENT = '#00C9DD'
const TEXT = '#1F2329'
const FAINT = '#8F959E'

/** Plain icons, three times the size at which they are shown. file: [icon, side, colour] */
const icons = {
  'tabbar/home': ['Home', 84, TEXT],
  'tabbar/home_selected': ['Home', 84, ACCENT],
  'tabbar/analytics': ['ChartBar', 84, TEXT],
  'tabbar/analytics_selected': ['ChartBar', 84, ACCENT],
  'tabbar/mine': ['User', 84, TEXT],
  'tabbar/mine_selected': ['User', 84, ACCENT],
  'login/login_phone': ['DeviceMobile', 66, FAINT],
  'login/login_password': ['Lock', 66, FAINT],
  'login/login_eye_open': ['Eye', 66, FAINT],
  'login/login_eye_close': ['EyeOff', 66, FAINT],
  'login/login_checkbox_checked': ['CircleCheckFilled', 60, ACCENT],
  'login/login_sms': ['MessageDots', 84, '#2EA121'],
  'login/login_oneclick': ['DeviceMobileCheck', 84, '#00A8BF'],
  'login/login_experience': ['Sparkles', 84, '#FF8800'],
  'login/login_staff': ['IdBadge2', 84, '#3370FF'],
  'login/login_arrow_down': ['ChevronDown', 48, FAINT],
  'home/home_eye': ['Eye', 60, FAINT],
  'home/home_eye_close': ['EyeOff', 60, FAINT],
}

/** The tiles of the home grid: an icon on its own soft ground. key: [icon, colour, ground] */
const tiles = {
  sales: ['ShoppingCart', '#00B8CD', '#E6F8FA'],
  goods: ['Package', '#3370FF', '#EAF1FF'],
  customer: ['Users', '#FF8800', '#FFF3E6'],
  purchase: ['TruckDelivery', '#2EA121', '#E9F5E8'],
  payment: ['Cash', '#F5A623', '#FFF6E6'],
  inventory: ['BuildingWarehouse', '#7F3BF5', '#F2ECFD'],
  serial: ['Barcode', '#00A8BF', '#E6F5F9'],
  daily: ['Receipt2', '#F54A45', '#FEECEC'],
  all: ['LayoutGrid', '#8F959E', '#F3F4F6'],
}

/** The two quick cards of the home tab: an icon over a ground of its own. key: [icon, from, to] */
const cards = {
  sale: ['Bolt', '#00C9DD', '#00A8BF'],
  price: ['Search', '#5B8CFF', '#3370FF'],
}

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()

async function icon(name, size, color, stroke = 1.8) {
  const { default: component } = await import(`@tabler/icons-vue/dist/esm/icons/Icon${name}.mjs`)
  return renderToString(createSSRApp({ render: () => h(component, { size, color, stroke }) }))
}

async function draw(file, width, height, style, content = '') {
  await page.setViewportSize({ width, height })
  await page.setContent(
    `<body style="margin:0"><div style="height:100vh;display:grid;place-items:center;${style}">${content}</div>`,
  )
  let picture = await page.screenshot({ omitBackground: true })
  if (file.endsWith('.webp')) {
    const url = await page.evaluate(async (png) => {
      const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob())
      const canvas = document.createElement('canvas')
      canvas.width = image.width
      canvas.height = image.height
      canvas.getContext('2d').drawImage(image, 0, 0)
      return canvas.toDataURL('image/webp', 0.9)
    }, picture.toString('base64'))
    picture = Buffer.from(url.split(',')[1], 'base64')
  }
  const target = `public/static/${file}`
  mkdirSync(dirname(target), { recursive: true })
  writeFileSync(target, picture)
}

for (const [file, [name, side, color]] of Object.entries(icons)) {
  await draw(`images/${file}.png`, side, side, '', await icon(name, side, color))
}
for (const [key, [name, color, ground]] of Object.entries(tiles)) {
  await draw(
    `images/home/home_func_${key}.png`,
    132,
    132,
    `background:${ground};border-radius:36px`,
    await icon(name, 78, color, 1.8),
  )
}
for (const [key, [name, from, to]] of Object.entries(cards)) {
  await draw(
    `images/home/home_card_${key}.webp`,
    670,
    420,
    `background:linear-gradient(135deg,${from},${to})`,
  )
  await draw(
    `images/home/home_card_${key}_icon.png`,
    162,
    162,
    'opacity:0.3',
    await icon(name, 162, '#FFFFFF', 1.2),
  )
}
await draw(
  'logo.webp',
  240,
  240,
  'background:linear-gradient(135deg,#19D8EA,#00A8BF);border-radius:56px',
  await icon('BuildingStore', 140, '#FFFFFF', 1.6),
)
await draw(
  'images/common/goods-fallback.png',
  240,
  240,
  'background:#F3F4F6',
  await icon('Package', 120, '#B6BBC2', 1.4),
)

// The practice service's customer service is a code that says so.
const wasmBinary = readFileSync('node_modules/zxing-wasm/dist/writer/zxing_writer.wasm')
prepareZXingModule({ overrides: { wasmBinary } })
const { svg } = await writeBarcode('练习服务的客服二维码', { format: 'QRCode', scale: 12 })
await draw('images/common/service_qr.png', 480, 480, 'background:#fff', svg)

await draw(
  'images/common/bg.webp',
  750,
  480,
  'background:linear-gradient(180deg,#C9F4F8,#E9FBFD 55%,#F8F8F8)',
)
await browser.close()
