let provider: (() => Promise<string>) | null = null

/** Reads one barcode or QR code with the camera. Rejects when there is none or the user closes it. */
export const scanCode = (): Promise<string> =>
  provider ? provider() : Promise.reject(new Error('scanning is not available'))

export function provideScanner(scan: () => Promise<string>) {
  provider = scan
}
