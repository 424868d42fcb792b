/** The camera view comes with the first scan. */
let provider = async () => (await import('./scan/scan-once')).scanOnce()

/** Reads one barcode or QR code with the camera. Rejects when there is none or the user closes it. */
export const scanCode = (): Promise<string> => provider()

export function provideScanner(scan: () => Promise<string>) {
  provider = scan
}
