/** A phone without Bluetooth answers like this until the printer screens bring their transport. */
export async function openBluetooth(): Promise<never> {
  throw new Error('Bluetooth is not available')
}
