import { crc32, deflateSync } from 'node:zlib'

type Colour = readonly [red: number, green: number, blue: number]

/** A rounded bar: its left upper corner, width, height and radius, in hundredths of the picture's width. */
type Bar = readonly [x: number, y: number, width: number, height: number, radius: number, colour: Colour]

const WHITE: Colour = [255, 255, 255]
const PALE: Colour = [226, 240, 243]
const LINE: Colour = [205, 226, 231]
const DEEP: Colour = [0, 126, 144]

/** A bill on a soft ground. Title and amount stand beside the picture in a chat: it says nothing itself. */
const bill: Bar[] = [
  [29, 13.5, 42, 58, 3, PALE],
  [29, 12, 42, 58, 3, WHITE],
  [41, 19, 18, 3.4, 1.7, DEEP],
  ...[28, 35, 42].flatMap((y): Bar[] => [
    [34, y, 18, 2.4, 1.2, LINE],
    [58, y, 8, 2.4, 1.2, LINE],
  ]),
  [34, 50, 32, 0.5, 0.2, LINE],
  [48, 56, 18, 5, 2.5, DEEP],
]

/** How much of the spot a bar covers, from 0 to 1: its edge is a pixel wide. */
function cover([left, top, width, height, radius]: Bar, x: number, y: number, pixel: number) {
  const dx = Math.max(Math.abs(x - left - width / 2) - width / 2 + radius, 0)
  const dy = Math.max(Math.abs(y - top - height / 2) - height / 2 + radius, 0)
  return Math.min(1, Math.max(0, (radius - Math.hypot(dx, dy)) / pixel + 0.5))
}

function chunk(type: string, data: Uint8Array) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const head = Buffer.alloc(4)
  head.writeUInt32BE(data.length)
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([head, body, check])
}

const drawn = new Map<number, Buffer>()

/** The share card's picture as a PNG, five wide to four high. */
export function cardPicture(width: number): Buffer {
  const picture = drawn.get(width) ?? draw(width)
  drawn.set(width, picture)
  return picture
}

function draw(width: number): Buffer {
  const height = Math.round(width * 0.8)
  const pixel = 100 / width
  const rows = Buffer.alloc(height * (width * 3 + 1))
  let at = 0
  for (let row = 0; row < height; row++) {
    const y = (row + 0.5) * pixel
    const shade = row / height
    const ground = [205 + 25 * shade, 243 + 6 * shade, 249 + 3 * shade]
    const bars = bill.filter(([, top, , high]) => y > top - pixel && y < top + high + pixel)
    at++
    for (let column = 0; column < width; column++) {
      const x = (column + 0.5) * pixel
      let [red, green, blue] = ground as [number, number, number]
      for (const bar of bars) {
        const share = cover(bar, x, y, pixel)
        if (!share) continue
        const [r, g, b] = bar[5]
        red += (r - red) * share
        green += (g - green) * share
        blue += (b - blue) * share
      }
      rows[at++] = red
      rows[at++] = green
      rows[at++] = blue
    }
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([8, 2, 0, 0, 0], 8)
  return Buffer.concat([
    Buffer.from('\u0089PNG\r\n\u001a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', new Uint8Array()),
  ])
}
