import type { Category, CustomerBody, CustomerView, Flag, PartyAddress, Person, Staff } from '@/api/records'
import { flattenCategoryTree } from '@/utils/category-tree'
import { fetchSalesmanList, fetchStaffList } from '@/api/shop'
import { readAddresses } from '@/components/party/addresses'

const PAGE = 100

/** The texts that a customer's form holds, with the most characters that each takes. */
export const TEXT_LIMITS = {
  name: 50,
  contact: 30,
  mobile: 20,
  email: 50,
  address: 120,
  remark: 500,
  taxNo: 30,
  fax: 30,
  bankName: 50,
  bankAccount: 32,
  wechat: 30,
  qq: 15,
} as const

export type TextKey = keyof typeof TEXT_LIMITS

export interface CustomerForm extends Record<TextKey, string> {
  province: string
  city: string
  district: string
  birthday: string
  discount: number | null
  initialPoints: number | null
  debtAmount: number | null
  categoryId: number
  priceLevelId: number
  salesmanIds: number[]
  addressList: PartyAddress[]
  /** Changed in the list alone. */
  status: Flag
}

export const newCustomerForm = (): CustomerForm => ({
  ...(Object.fromEntries(Object.keys(TEXT_LIMITS).map((key) => [key, ''])) as Record<TextKey, string>),
  province: '',
  city: '',
  district: '',
  birthday: '',
  discount: 100,
  initialPoints: 0,
  debtAmount: 0,
  categoryId: 0,
  priceLevelId: 0,
  salesmanIds: [],
  addressList: [],
  status: 1,
})

export function readCustomer(customer: Partial<CustomerView>): CustomerForm {
  const form = newCustomerForm()
  const found = Object.entries(customer).filter(([key, value]) => key in form && value !== null)
  return {
    ...form,
    ...Object.fromEntries(found),
    discount: customer.discount ?? 0,
    addressList: readAddresses(customer.addressList),
  }
}

export function buildCustomerBody(form: CustomerForm, id: number): CustomerBody {
  const text = (key: TextKey) => form[key].trim()
  const { discount, initialPoints } = form
  return {
    id,
    name: text('name'),
    categoryId: form.categoryId,
    priceLevelId: form.priceLevelId,
    discount: discount && discount > 0 && discount <= 100 ? discount : 100,
    // What an edit loaded goes back as it came.
    initialPoints: id ? (initialPoints ?? 0) : Math.max(0, Math.trunc(initialPoints ?? 0)),
    debtAmount: form.debtAmount ?? 0,
    contact: text('contact'),
    mobile: text('mobile'),
    email: text('email'),
    province: form.province,
    city: form.city,
    district: form.district,
    address: text('address'),
    taxNo: text('taxNo'),
    fax: text('fax'),
    bankName: text('bankName'),
    bankAccount: text('bankAccount'),
    birthday: form.birthday,
    wechat: text('wechat'),
    qq: text('qq'),
    remark: text('remark'),
    status: form.status,
    salesmanIds: form.salesmanIds,
    addressList: form.addressList,
  }
}

/** The tree as one list, each category under its parent and indented. */
export const flattenCustomerCategories = (tree: Category[]): Array<{ id: number; label: string }> =>
  flattenCategoryTree(tree).map(({ id, name, level }) => ({
    id,
    label: level ? `${'\u3000'.repeat(level)}└ ${name}` : name,
  }))

/** Someone who may look after the customer. */
export interface AccountOption {
  id: number
  name: string
  kindText: string
}

/** Adds people under the first name that the reply holds; those without one, or known before, are left out. */
export function mergeAccounts(
  options: AccountOption[],
  people: Array<Partial<Person> & Pick<Partial<Staff>, 'type'>>,
  kindText: (person: Pick<Partial<Staff>, 'type'>) => string,
): AccountOption[] {
  const merged = [...options]
  for (const person of people) {
    const { id = 0, realName, nickname, mobile } = person
    const name = realName ?? nickname ?? mobile ?? ''
    if (id > 0 && name && !merged.some((option) => option.id === id)) {
      merged.push({ id, name, kindText: kindText(person) })
    }
  }
  return merged
}

/** Staff first, then salesmen, each up to two pages; whatever fails, the rest is offered. */
export async function loadAccounts(): Promise<AccountOption[]> {
  const staffKind = ({ type = 2 }: { type?: number }) => (type === 1 ? '主账号' : '员工')
  const sources = [
    { part: 'staff', kind: staffKind, load: (page: number) => fetchStaffList(page, PAGE, '', 1) },
    { part: 'salesman', kind: () => '业务员', load: (page: number) => fetchSalesmanList(page, PAGE) },
  ]
  let found: AccountOption[] = []
  let failure: unknown
  for (const { part, kind, load } of sources) {
    let page = 1
    try {
      const first = await load(page)
      found = mergeAccounts(found, first?.list ?? [], kind)
      if ((first?.total ?? 0) > (first?.list?.length ?? 0)) {
        page = 2
        found = mergeAccounts(found, (await load(page))?.list ?? [], kind)
      }
    } catch (error) {
      failure = error
      console.warn(`[customer form ${part}${page === 1 ? '' : ' p2'}]`, error)
    }
  }
  if (failure && !found.length) throw failure as Error
  return found
}

/** Accounts that the customer is linked to but no list holds are still shown, and so kept. */
export const withLinkedAccounts = (options: AccountOption[], ids: number[]): AccountOption[] => [
  ...options,
  ...ids
    .filter((id) => id > 0 && !options.some((option) => option.id === id))
    .map((id) => ({ id, name: `账号#${id}`, kindText: '已关联' })),
]
