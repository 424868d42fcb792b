import { SERVICE_BASE_URL } from '@/config'
import { readAccessToken } from '@/utils/session'

export interface PrintedPage {
  docType: string
  /** One id, or several joined by ",". */
  ids: string
  copies?: number
  templateId?: number
  /** Below 0 a printer of the phone, which is not this page's. */
  printerId?: number
  source?: string
  autoprint?: boolean
  /** Copies of each document, joined by "," in the order of the ids. */
  docCopies?: string
}

/** Commas of lists stay readable; nothing else can add a key. */
const encode = (value: string | number) => encodeURIComponent(value).replaceAll('%2C', ',')

/** The service's own page, which draws documents and prints them. A new mark makes it load anew. */
function build(mark: number, keys: Array<[name: string, value: string | number]>): string {
  return `${SERVICE_BASE_URL}/?v=${mark}#/tenant/print/render?${keys
    .map(([name, value]) => `${name}=${encode(value)}`)
    .join('&')}`
}

export function buildPrintRenderUrl(page: PrintedPage): string {
  const { docType, ids, copies = 1, templateId = 0, printerId = 0 } = page
  const mark = Date.now()
  return build(mark, [
    ['docType', docType],
    ['ids', ids],
    ['copies', copies > 0 ? copies : 1],
    ['templateId', templateId],
    ['printerId', printerId],
    ...(page.docCopies ? [['docCopies', page.docCopies] as [string, string]] : []),
    ...(page.source ? [['source', page.source] as [string, string]] : []),
    ['bare', '1'],
    ...(page.autoprint ? [['autoprint', '1'] as [string, string]] : []),
    ['stamp', mark],
    ['token', readAccessToken()],
  ])
}

/** For a shared document: its code takes the place of a sign-in. */
export function buildSharedPrintUrl(docType: string, ids: string, code: string): string {
  const mark = Date.now()
  return build(mark, [
    ['docType', docType],
    ['ids', ids],
    ['bare', '1'],
    ['stamp', mark],
    ['code', code],
  ])
}
