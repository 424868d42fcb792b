import { clearDictionaryCache } from './dictionary-cache'
import { markDomainDirty, type DataDomain } from './page-return'

/** POSTs that change nothing a user sees: they wait their turn like reads and make nothing obsolete. */
const LOOK_UPS = [
  '/goods/package/stock',
  '/goods/mgr/batchWarningData',
  '/inventory/query/sn/check',
  '/share/pricing',
  '/app-error/report',
]

export const isWrite = ({ method, url }: { method: string; url: string }): boolean =>
  method !== 'GET' && !LOOK_UPS.some((path) => url.endsWith(path))

/** What a successful write makes obsolete, by its address. Debts follow the documents that change them. */
const EFFECTS: Array<[parts: string[], domains: DataDomain[]]> = [
  // A customer may be a supplier too, so either's debt can follow.
  [['/sales/'], ['sale', 'home', 'stock', 'goods', 'funds', 'customer', 'supplier']],
  [['/purchase/'], ['purchase', 'home', 'stock', 'goods', 'funds', 'customer', 'supplier']],
  [
    ['/goods/', '/package/', '/barcode/'],
    ['goods', 'sale', 'purchase', 'stock', 'home', 'pick'],
  ],
  [['/customer/'], ['customer']],
  [['/supplier/'], ['supplier']],
  [['/funds/'], ['funds', 'sale', 'purchase', 'customer', 'supplier']],
  [
    ['/inventory/', '/stock'],
    ['stock', 'goods'],
  ],
  // Their fee leaves an account.
  [['assemble/'], ['funds']],
  [['/shop/', '/store', '/warehouse', '/staff'], ['shop']],
  [['/printer', '/print-'], ['print']],
  [['/share/doc/cancel', '/share/doc/delete'], ['share']],
  [['/device/'], ['device']],
]

export function applyWriteEffects(url: string) {
  clearDictionaryCache()
  const path = url.toLowerCase()
  for (const [parts, domains] of EFFECTS) {
    if (parts.some((part) => path.includes(part))) for (const domain of domains) markDomainDirty(domain)
  }
}
