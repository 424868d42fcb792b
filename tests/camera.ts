/*
 * Produces a short film of barcodes that a browser can take for its camera picture. Each scene is
 * drawn once as a still frame, brightness first and colour after it, and written as often as it
 * should last. The header sets ten frames a second, so one tenth is one frame.
 */
import { open, readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { prepareZXingModule, writeBarcode, type WriterOptions } from 'zxing-wasm/writer'

/** What is held before the camera, and for how many tenths of a second; no code is an empty counter. */
export type Scene = [tenths: number, code?: string, format?: WriterOptions['format']]

const WIDTH = 480
const HEIGHT = 360
const WHITE = 235
const GREY = 150

/** Films printed codes for Chromium's `--use-file-for-fake-video-capture`, which shows them in a loop. */
export async function filmCodes(path: string, scenes: readonly Scene[]) {
  const program = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  // Hands over the program's bytes from disk, so the library need not fetch them.
  prepareZXingModule({ overrides: { wasmBinary: (await readFile(program)).buffer as ArrayBuffer } })
  const film = await open(path, 'w')
  await film.write(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`)
  for (const [tenths, code, format] of scenes) {
    const picture = Buffer.concat([Buffer.from('FRAME\n'), await photograph(code, format)])
    for (let frame = 0; frame < tenths; frame++) await film.write(picture)
  }
  await film.close()
}

async function photograph(code = '', format: WriterOptions['format'] = 'EAN13') {
  // Two colour planes of a quarter size each make half the pixel count, and 128 is neutral.
  const colours = Buffer.alloc((WIDTH * HEIGHT) / 2, 128)
  const light = Buffer.alloc(WIDTH * HEIGHT, GREY)
  if (code) {
    const { symbol, error } = await writeBarcode(code, { format })
    if (error) throw new Error(error)
    const { width, height, data } = symbol
    // Whole pixels keep the bars even: a symbol of 100 by 50 allows 3.84 and 5.04, so 3.
    const side = Math.floor(Math.min((WIDTH * 0.8) / width, (HEIGHT * 0.7) / height))
    const left = Math.floor((WIDTH - width * side) / 2)
    const top = Math.floor((HEIGHT - height * side) / 2)
    const margin = side * 8
    for (let y = 0; y < HEIGHT; y++) {
      for (let x = 0; x < WIDTH; x++) {
        const column = Math.floor((x - left) / side)
        const row = Math.floor((y - top) / side)
        const isInk = column >= 0 && column < width && row >= 0 && row < height && !data[row * width + column]
        // The white paper reaches 8 modules past the code on both sides, as readers need a blank
        // margin.
        const isPaper = Math.abs(x - WIDTH / 2) < (width * side) / 2 + margin
        if (isPaper) light[y * WIDTH + x] = isInk ? 20 : WHITE
      }
    }
  }
  return Buffer.concat([light, colours])
}
