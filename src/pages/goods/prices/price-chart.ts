/** The chart's own measures, in design units. */
const WIDTH = 594
const HEIGHT = 240
const STEPS = 5
const MOST_BARS = 12

export interface PriceChartBar {
  left: number
  top: number
  w: number
  h: number
}

/** Five steps of 1, 2 or 5 with noughts reach above the highest price. */
function niceAxisMax(most: number) {
  const least = most / STEPS
  const power = 10 ** Math.floor(Math.log10(least))
  return STEPS * ([1, 2, 5].map((step) => step * power).find((step) => step >= least) ?? 10 * power)
}

function formatAxisLabel(value: number) {
  if (value <= 0) return '0'
  if (value >= 10000) return `${(value / 10000).toFixed(1)}万`
  return String(value >= 100 ? Math.round(value) : Math.round(value * 10) / 10)
}

/** The latest price comes first and stands rightmost. Null when there is nothing to draw. */
export function buildPriceChart(prices: number[]): { labels: string[]; bars: PriceChartBar[] } | null {
  const shown = prices.slice(0, MOST_BARS).toReversed()
  const most = Math.max(0, ...shown)
  if (!most) return null
  const top = niceAxisMax(most)
  const slot = WIDTH / shown.length
  return {
    labels: Array.from({ length: STEPS + 1 }, (_, at) => formatAxisLabel((top * (STEPS - at)) / STEPS)),
    bars: shown.map((price, at) => {
      const h = Math.min(HEIGHT, Math.max(3, (price / top) * HEIGHT))
      return { left: at * slot, top: HEIGHT - h, w: slot + 0.6, h }
    }),
  }
}
