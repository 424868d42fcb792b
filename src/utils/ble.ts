import { STORAGE_KEYS } from '@/config'
import { bluetooth, type Bluetooth, type FoundBleDevice } from '@/platform/bluetooth'
import { toText } from './numbers'
import { encodePrinterText, fitToPaper } from './printer-text'
import {
  buildReceiptSegments,
  buildTestReceipt,
  RECEIPT_WIDTH,
  type PrintSegment,
  type ReceiptItem,
} from './receipt-segments'
import { readStoredJson, writeStorage } from './storage'

/** A receipt printer that the user has paired, as the device remembers it. */
export interface PairedBlePrinter {
  deviceId: string
  name: string
  /** What is believed of the link; after a restart it may be down all the same. */
  connected: boolean
}

type Defaults = Partial<Record<string, { deviceId: string; name: string } | null>>

// --- What is stored ---

export function loadPairedPrinters(): PairedBlePrinter[] {
  const stored = readStoredJson<unknown>(STORAGE_KEYS.pairedPrinters)
  if (!Array.isArray(stored)) return []
  return (stored as Array<Record<string, unknown> | null>)
    .map((entry) => ({
      deviceId: toText(entry?.deviceId),
      name: toText(entry?.name),
      connected: ['true', '1'].includes(toText(entry?.connected)),
    }))
    .filter(({ deviceId }) => deviceId)
}

function savePairedPrinters(list: PairedBlePrinter[]): PairedBlePrinter[] {
  writeStorage(STORAGE_KEYS.pairedPrinters, JSON.stringify(list))
  return list
}

export const setPairedPrinterConnected = (deviceId: string, connected: boolean): PairedBlePrinter[] =>
  savePairedPrinters(
    loadPairedPrinters().map((entry) => (entry.deviceId === deviceId ? { ...entry, connected } : entry)),
  )

/** In its place when it is known, else at the end. */
export function upsertPairedPrinter(deviceId: string, name: string, connected: boolean): PairedBlePrinter[] {
  const list = loadPairedPrinters()
  const entry = { deviceId, name, connected }
  const place = list.findIndex((printer) => printer.deviceId === deviceId)
  return savePairedPrinters(place < 0 ? [...list, entry] : list.with(place, entry))
}

export function removePairedPrinter(deviceId: string): PairedBlePrinter[] {
  void disconnectBlePrinter(deviceId).catch((error: unknown) =>
    console.warn('[ble] remove disconnect fail', error),
  )
  return savePairedPrinters(loadPairedPrinters().filter((entry) => entry.deviceId !== deviceId))
}

const loadDefaultBlePrinters = () => readStoredJson<Defaults>(STORAGE_KEYS.defaultPrinters) ?? {}

/** The phone's own printer for a kind of paper. */
export function readDefaultBlePrinter(paperType: string): { deviceId: string; name: string } | null {
  const entry = loadDefaultBlePrinters()[paperType]
  const deviceId = toText(entry?.deviceId)
  return deviceId ? { deviceId, name: toText(entry?.name) } : null
}

function storeDefault(paperType: string, entry: Defaults[string]) {
  writeStorage(
    STORAGE_KEYS.defaultPrinters,
    JSON.stringify({ ...loadDefaultBlePrinters(), [paperType]: entry }),
  )
}

export const setDefaultBlePrinter = (paperType: string, deviceId: string, name: string) =>
  storeDefault(paperType, { deviceId, name })

export function clearDefaultBlePrinter(paperType: string) {
  if (loadDefaultBlePrinters()[paperType]) storeDefault(paperType, null)
}

/** A browser that forgot a printer gives it another id when it is chosen anew. */
function renameDevice(from: string, to: FoundBleDevice) {
  const list = loadPairedPrinters().filter(({ deviceId }) => deviceId !== to.deviceId)
  savePairedPrinters(
    list.map((entry) =>
      entry.deviceId === from ? { ...entry, deviceId: to.deviceId, name: to.name || entry.name } : entry,
    ),
  )
  for (const [paperType, entry] of Object.entries(loadDefaultBlePrinters()))
    if (entry?.deviceId === from) setDefaultBlePrinter(paperType, to.deviceId, to.name || entry.name)
}

// --- The way to the printer ---

const MISSING = '蓝牙插件未安装：当前浏览器不支持蓝牙打印，请使用带蓝牙打印功能的应用'

/** Fails with a text for the user where there is no Bluetooth. */
export async function requireBluetooth(): Promise<Bluetooth> {
  const transport = bluetooth()
  if (!transport) throw new Error(MISSING)
  return transport
}

/** Links of this run: after a reload the stored belief alone says "connected". */
const linked = new Set<string>()

/** Gives the id under which the printer answers from now on. */
export async function connectBlePrinter(deviceId: string): Promise<string> {
  const found = await (await requireBluetooth()).connect(deviceId)
  const id = found?.deviceId ?? deviceId
  linked.add(id)
  if (found && id !== deviceId) renameDevice(deviceId, found)
  return id
}

export async function disconnectBlePrinter(deviceId: string) {
  linked.delete(deviceId)
  await (await requireBluetooth()).disconnect(deviceId)
}

const toBytes = ({ kind, value }: PrintSegment): Uint8Array =>
  kind === 'text'
    ? encodePrinterText(value)
    : new Uint8Array((value.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16)))

export async function writeBleSegments(deviceId: string, segments: PrintSegment[], copies: number) {
  const transport = await requireBluetooth()
  const isLinked = linked.has(deviceId) && transport.isConnected?.(deviceId) !== false
  const id = isLinked ? deviceId : await connectBlePrinter(deviceId)
  try {
    for (let copy = Math.max(1, Math.round(copies)); copy > 0; copy--)
      for (const segment of segments) if (segment.value) await transport.write(id, toBytes(segment))
  } catch (error) {
    // The next print connects anew.
    linked.delete(id)
    throw error
  }
}

export function printReceiptToBle(
  deviceId: string,
  items: ReceiptItem[],
  copies: number,
  width = RECEIPT_WIDTH,
) {
  const fitted = items.map((item) =>
    item.type === 'text' ? { ...item, cont: fitToPaper(toText(item.cont), width) } : item,
  )
  return writeBleSegments(deviceId, buildReceiptSegments(fitted, width), copies)
}

export const printBleTestPage = (deviceId: string, name: string) =>
  printReceiptToBle(deviceId, buildTestReceipt(name), 1)

/** What a failure says of itself; empty when that is nothing to read. */
export function failureText(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error ?? '')
  return text.includes('[object') ? '' : text
}

/** What is told of a failure between phone and printer. */
export function bleErrorText(error: unknown): string {
  if (error === null || error === undefined) return '蓝牙操作失败'
  return failureText(error) || '蓝牙操作失败，请确认蓝牙已开启且打印机在范围内'
}
