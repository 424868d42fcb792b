import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'

// Left to itself the decoder fetches its program from another host.
prepareZXingModule({
  overrides: {
    locateFile: (path: string, prefix: string) => (path.endsWith('.wasm') ? wasmUrl : prefix + path),
  },
})

const detector = new BarcodeDetector({
  formats: [
    'ean_13',
    'ean_8',
    'upc_a',
    'upc_e',
    'code_128',
    'code_39',
    'code_93',
    'itf',
    'qr_code',
    'data_matrix',
  ],
})

const LONGEST_SIDE = 1280
const canvas = document.createElement('canvas')

/** The first code in what the camera shows now, or an empty text. */
export async function readCode(video: HTMLVideoElement): Promise<string> {
  const { videoWidth, videoHeight } = video
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!videoWidth || !context) return ''
  const scale = Math.min(1, LONGEST_SIDE / Math.max(videoWidth, videoHeight))
  canvas.width = Math.round(videoWidth * scale)
  canvas.height = Math.round(videoHeight * scale)
  context.drawImage(video, 0, 0, canvas.width, canvas.height)
  const codes = await detector.detect(context.getImageData(0, 0, canvas.width, canvas.height))
  return codes.find(({ rawValue }) => rawValue.trim())?.rawValue ?? ''
}
