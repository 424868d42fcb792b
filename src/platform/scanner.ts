import { loadPart } from './parts'

let isOpen = false

/** Reads one barcode or QR code with the camera. Rejects when there is none, or the user closes it. */
export async function scanCode(): Promise<string> {
  // A second tap while the camera view is still on its way.
  if (isOpen) throw new Error('scan:busy')
  isOpen = true
  try {
    // The camera view comes with the first scan.
    const { scanOnce } = await loadPart('扫码', () => import('./scan/scan-once'))
    return await scanOnce()
  } finally {
    isOpen = false
  }
}
