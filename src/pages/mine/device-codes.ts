import type { PaperSize } from '@/api/records'

/** What the label under a device says: "code#check code". A text tells what is wrong or still missing. */
export function parseDeviceQrCode(text: string): { devid: string; key: string; message: string } | null {
  const code = text.trim()
  if (!code) return null
  if (!code.includes('#')) return { devid: code, key: '', message: '已填入机器码，请补填校验码' }
  const [devid = '', key = ''] = code.split('#').map((part) => part.trim())
  return devid && key
    ? { devid, key, message: '已识别机器码与校验码' }
    : { devid: '', key: '', message: '二维码格式不正确（机器码#校验码）' }
}

/** 2 for labels, 1 for receipts and dot-matrix paper, else 0. */
export const paperKind = (name: string): number =>
  name.includes('标签') ? 2 : name.includes('小票') || name.includes('等分') ? 1 : 0

export const paperLabel = ({ name, widthMm, heightMm }: Partial<PaperSize>): string =>
  `${name ?? ''}（${widthMm ?? 0}×${heightMm ?? 0}mm）`
