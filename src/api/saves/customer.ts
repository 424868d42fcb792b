import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchCustomerList, fetchCustomerView } from '../customers'
import { loadDefaultPriceLevel } from '../price-levels'
import type { CustomerBody } from '../records'
import { partyStep } from './party'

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
    partyStep('customer', '/tenant/customer/customer/mgr', {
      list: fetchCustomerList,
      view: fetchCustomerView,
    }),
  ],
  pageOf: ({ customer }) => pageUrl('pages/customer/detail', { id: customer }),
}
