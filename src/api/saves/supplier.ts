import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type { SupplierBody } from '../records'
import { fetchSupplierList, fetchSupplierView } from '../suppliers'
import { partyStep } from './party'

/** A supplier's form: adds him, or replaces the one with that id. */
export const supplierSave: SaveKind<SupplierBody> = {
  name: 'supplier',
  noun: '供应商',
  steps: [
    partyStep('supplier', '/tenant/purchase/purchase/supplier', {
      list: fetchSupplierList,
      view: fetchSupplierView,
    }),
  ],
  pageOf: ({ supplier }) => pageUrl('pages/supplier/detail', { id: supplier }),
}
