import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type { SupplierBody } from '../records'
import { fetchSupplierList, fetchSupplierView } from '../suppliers'
import { findEqual, holdsAll } from './recognise'

const QUIET = { quiet: true }

/** A supplier's form: adds him, or replaces the one with that id. */
export const supplierSave: SaveKind<SupplierBody> = {
  name: 'supplier',
  noun: '供应商',
  steps: [
    {
      name: 'supplier',
      path: ({ id }) => `/tenant/purchase/purchase/supplier/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id = 0 }) => id > 0,
      async find({ id, debtAmount: initialDebt, ...sent }, isKnown) {
        if (id) return null
        const query = { page: 1, pageSize: 100, name: sent.name }
        const rows = (await fetchSupplierList(query, QUIET))?.list ?? []
        return findEqual(
          rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
          async (found) => holdsAll(await fetchSupplierView(found, QUIET), { ...sent, initialDebt }),
        )
      },
    },
  ],
  pageOf: ({ supplier }) => pageUrl('pages/supplier/detail', { id: supplier }),
}
