/*
 * Carries a supplier from the service's record into an editable form and from there into the body
 * to save. The blank form also decides which fields of a record are taken over, so a field it
 * lacks is lost on reading.
 */
import type { Flag, PartyAddress, SupplierBody, SupplierView } from '@/api/records'
import { readAddresses } from '@/components/party/addresses'

/**
 * Each starts empty and is trimmed on saving. A new key also has to be named in buildSupplierBody,
 * which lists its fields one by one.
 */
const TEXTS = [
  'name',
  'contact',
  'mobile',
  'email',
  'address',
  'bankName',
  'bankAccount',
  'wechat',
  'qq',
  'fax',
  'remark',
] as const
type TextKey = (typeof TEXTS)[number]

export interface SupplierForm extends Record<TextKey, string> {
  province: string
  city: string
  district: string
  birthday: string
  categoryId: number
  /** The opening payable of a new supplier; what is owed now when editing. */
  initialDebt: number | null
  addressList: PartyAddress[]
  /** Changed in the list alone. */
  status: Flag
}

export const newSupplierForm = (): SupplierForm => ({
  ...(Object.fromEntries(TEXTS.map((key) => [key, ''])) as Record<TextKey, string>),
  province: '',
  city: '',
  district: '',
  birthday: '',
  categoryId: 0,
  initialDebt: null,
  addressList: [],
  status: 1,
})

export function readSupplier(supplier: Partial<SupplierView>): SupplierForm {
  const form = newSupplierForm()
  // A null leaves the blank form's value in place.
  const found = Object.entries(supplier).filter(([key, value]) => key in form && value !== null)
  // The current debt goes first: 120 with an opening 300 shows 120, 0 with 300 shows 300, and two
  // zeros leave the field null. This and the addresses are set after the copied fields, which
  // would otherwise overwrite them.
  const { debtAmount = 0, initialDebt = 0 } = supplier
  return {
    ...form,
    ...Object.fromEntries(found),
    initialDebt: debtAmount > 0 ? debtAmount : initialDebt > 0 ? initialDebt : null,
    addressList: readAddresses(supplier.addressList),
  }
}

/**
 * An id of 0 means a new supplier, and only then is the debt sent, with null as 0.
 */
export function buildSupplierBody(form: SupplierForm, id: number): SupplierBody {
  const text = (key: TextKey) => form[key].trim()
  return {
    name: text('name'),
    categoryId: form.categoryId,
    contact: text('contact'),
    mobile: text('mobile'),
    province: form.province,
    city: form.city,
    district: form.district,
    address: text('address'),
    email: text('email'),
    fax: text('fax'),
    bankName: text('bankName'),
    bankAccount: text('bankAccount'),
    birthday: form.birthday,
    wechat: text('wechat'),
    qq: text('qq'),
    remark: text('remark'),
    status: form.status,
    addressList: form.addressList,
    ...(id ? { id } : { debtAmount: form.initialDebt ?? 0 }),
  }
}
