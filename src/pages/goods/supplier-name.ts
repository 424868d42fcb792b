import { fetchSupplierView } from '@/api/suppliers'

/** Empty for none, for one that is disabled, and where it can't be read. */
export async function fetchSupplierName(supplierId: number): Promise<string> {
  if (supplierId <= 0) return ''
  try {
    const supplier = await fetchSupplierView(supplierId, { quiet: true })
    return supplier?.status === 1 ? supplier.name : ''
  } catch (error) {
    console.warn('[goods supplier]', error)
    return ''
  }
}
