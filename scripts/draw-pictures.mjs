// Draws the pictures under public/static from the icon set, so that every icon has one line weight.
// Run it after changing a table: node scripts/draw-pictures.mjs
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'
import { createSSRApp, h } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { findChromium } from './browser.mjs'

const DEEP = '#007A8C'
const TEXT = '#1F2329'
const FAINT = '#6B7179'

/** Plain icons, three times the size at which they are shown. file: [icon, side, colour] */
const icons = {
  'tabbar/home': ['Home', 84, TEXT],
  'tabbar/home_selected': ['Home', 84, DEEP],
  'tabbar/analytics': ['ChartBar', 84, TEXT],
  'tabbar/analytics_selected': ['ChartBar', 84, DEEP],
  'tabbar/mine': ['User', 84, TEXT],
  'tabbar/mine_selected': ['User', 84, DEEP],
  'login/login_phone': ['DeviceMobile', 66, FAINT],
  'login/login_password': ['Lock', 66, FAINT],
  'login/login_eye_open': ['Eye', 66, FAINT],
  'login/login_eye_close': ['EyeOff', 66, FAINT],
  'login/login_checkbox_checked': ['CircleCheckFilled', 60, DEEP],
  'login/login_sms': ['MessageDots', 84, DEEP],
  'login/login_oneclick': ['DeviceMobileCheck', 84, DEEP],
  'login/login_experience': ['Sparkles', 84, DEEP],
  'login/login_staff': ['IdBadge2', 84, DEEP],
  'login/login_arrow_down': ['ChevronDown', 48, FAINT],
  'home/home_eye': ['Eye', 60, FAINT],
  'home/home_eye_close': ['EyeOff', 60, FAINT],
}

/** The tiles of the home grid: an icon on its own soft ground. key: [icon, colour, ground] */
const tiles = {
  sales: ['ShoppingCart', '#007A8C', '#DDF6FA'],
  goods: ['Package', '#2456D6', '#E7EEFF'],
  customer: ['Users', '#B85C00', '#FFF0DF'],
  purchase: ['TruckDelivery', '#23801A', '#E4F4E2'],
  payment: ['Cash', '#8A6500', '#FFF4CF'],
  inventory: ['BuildingWarehouse', '#6A2BD0', '#F0E8FE'],
  serial: ['Barcode', '#0B6796', '#E0F1FB'],
  daily: ['Receipt2', '#D4322D', '#FEE9E8'],
  all: ['LayoutGrid', '#50565E', '#EEF1F4'],
}

/** The two quick cards of the home tab: an icon, and the ground of the card. key: [icon, colour, from, to] */
const cards = {
  sale: ['Receipt', '#007A8C', '#008093', '#006877'],
  price: ['Search', '#2456D6', '#E9F0FF', '#CFDEFF'],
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
for (const [key, [name, color, from, to]] of Object.entries(cards)) {
  await draw(
    `images/home/home_card_${key}.webp`,
    670,
    420,
    `background:linear-gradient(135deg,${from},${to})`,
  )
  await draw(`images/home/home_card_${key}_icon.png`, 162, 162, '', await icon(name, 162, color, 1.5))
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
