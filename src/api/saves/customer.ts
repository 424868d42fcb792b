import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchCustomerList, fetchCustomerView } from '../customers'
import { loadDefaultPriceLevel } from '../price-levels'
import type { CustomerBody } from '../records'
import { findEqual, holdsAll } from './recognise'

const QUIET = { quiet: true }

/** A customer's form: adds him, or replaces the one with that id. */
export const customerSave: SaveKind<CustomerBody> = {
  name: 'customer',
  noun: '客户',
  async complete(body) {
    // On a slow line the usual level may not have arrived yet.
    const priceLevelId = body.priceLevelId || (await loadDefaultPriceLevel(QUIET))
    return priceLevelId ? { ...body, priceLevelId } : '请选择价格等级'
  },
  steps: [
    {
      name: 'customer',
      path: ({ id }) => `/tenant/customer/customer/mgr/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id }) => id > 0,
      async find({ id, debtAmount: initialDebt, ...sent }, isKnown) {
        if (id) return null
        const query = { page: 1, pageSize: 100, name: sent.name }
        const rows = (await fetchCustomerList(query, QUIET))?.list ?? []
        return findEqual(
          rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
          async (found) => holdsAll(await fetchCustomerView(found, QUIET), { ...sent, initialDebt }),
        )
      },
    },
  ],
  pageOf: ({ customer }) => pageUrl('pages/customer/detail', { id: customer }),
}
