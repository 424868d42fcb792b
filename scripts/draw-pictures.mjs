// Draws the pictures under public/static from the icon set, so that every icon has one line weight.
// Run it after changing the table: node scripts/draw-pictures.mjs
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'
import { createSSRApp, h } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { findChromium } from './browser.mjs'

/** file: [icon, side in px, colour, { soft: background, inset, stroke }] */
const pictures = {
  'images/tabbar/home.png': ['Home', 84, '#1F2329'],
  'images/tabbar/home_selected.png': ['Home', 84, '#00C9DD'],
  'images/tabbar/analytics.png': ['ChartBar', 84, '#1F2329'],
  'images/tabbar/analytics_selected.png': ['ChartBar', 84, '#00C9DD'],
  'images/tabbar/mine.png': ['User', 84, '#1F2329'],
  'images/tabbar/mine_selected.png': ['User', 84, '#00C9DD'],
}

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
for (const [file, [name, side, color, look = {}]] of Object.entries(pictures)) {
  const { soft = 'transparent', inset = 0, stroke = 1.8, radius = 0.28 } = look
  const { default: icon } = await import(`@tabler/icons-vue/dist/esm/icons/Icon${name}.mjs`)
  const svg = await renderToString(
    createSSRApp({ render: () => h(icon, { size: side * (1 - 2 * inset), color, stroke }) }),
  )
  await page.setViewportSize({ width: side, height: side })
  await page.setContent(
    `<body style="margin:0"><div style="height:100vh;display:grid;place-items:center;background:${soft};border-radius:${side * radius}px">${svg}</div>`,
  )
  const target = `public/static/${file}`
  mkdirSync(dirname(target), { recursive: true })
  writeFileSync(target, await page.screenshot({ omitBackground: true }))
}
await browser.close()
console.log(`${Object.keys(pictures).length} pictures drawn`)
