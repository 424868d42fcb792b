/*
 * Draws the bars of sample texts into an image and has ZXing read them back, so the encoder is
 * checked by an independent decoder.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { barsOf } from './code128'

test('every character that labels carry is read back by a scanner', async () => {
  const wasmBinary = new Uint8Array(readFileSync('node_modules/zxing-wasm/dist/reader/zxing_reader.wasm'))
    .buffer
  prepareZXingModule({ overrides: { wasmBinary } })
  // The 95 printable ASCII characters, from the blank (32) to the tilde (126).
  const all = String.fromCharCode(...Array.from({ length: 95 }, (_, place) => place + 32))
  for (const text of ['6941000100007', 'SN436012', all.slice(0, 48).trim(), all.slice(48)]) {
    const { bars, length } = barsOf(text)
    // Two pixels for each bar unit, with 10 blank units on either side as the quiet zone.
    const [width, height] = [(length + 20) * 2, 30]
    const data = new Uint8ClampedArray(width * height * 4).fill(255)
    for (const [at, wide] of bars)
      for (let y = 0; y < height; y++)
        for (let x = 0; x < wide * 2; x++) data.set([0, 0, 0], (y * width + (at + 10) * 2 + x) * 4)
    const found = await readBarcodes({ data, width, height, colorSpace: 'srgb' } as ImageData)
    expect(found.map((code) => code.text)).toEqual([text])
  }
})
