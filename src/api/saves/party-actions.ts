import type { SaveKind } from '@/utils/saves/saves'
import type { Extra } from '../call'
import { fetchCustomerView } from '../customers'
import type { Party } from '../records'
import { fetchSupplierView } from '../suppliers'

interface PartyKind {
  /** Of its kinds of save. */
  name: string
  noun: string
  path: string
  view(id: number, extra: Extra): Promise<Party | null>
}

const QUIET = { quiet: true }

const statusOf = ({ name, noun, path, view }: PartyKind): SaveKind<{ id: number; status: number }> => ({
  name: `${name}-status`,
  noun,
  verb: ({ status }) => (status ? '启用' : '停用'),
  steps: [
    {
      name: 'status',
      path: () => `${path}/status`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id, status }) => ((await view(id, QUIET))?.status === status ? id : null),
    },
  ],
})

const deletionOf = ({ name, noun, path, view }: PartyKind): SaveKind<{ id: number }> => ({
  name: `${name}-delete`,
  noun,
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${path}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await view(id, QUIET)) ? null : id),
    },
  ],
})

const customer: PartyKind = {
  name: 'customer',
  noun: '客户',
  path: '/tenant/customer/customer/mgr',
  view: fetchCustomerView,
}
const supplier: PartyKind = {
  name: 'supplier',
  noun: '供应商',
  path: '/tenant/purchase/purchase/supplier',
  view: fetchSupplierView,
}

export const customerStatus = statusOf(customer)
export const customerDeletion = deletionOf(customer)
export const supplierStatus = statusOf(supplier)
export const supplierDeletion = deletionOf(supplier)
