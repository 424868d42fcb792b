import { fetchCustomerView, saveCustomerAddresses } from '@/api/customers'
import type { PartyAddress, SaleOrder, SaleOrderBody } from '@/api/records'
import { formatRegion } from '@/components/region-field/regions'
import { showToast } from '@/platform/feedback'
import type { Editor } from '@/pages/documents/editor/editor-state'

const BY_EXPRESS = 2

type Receiver = Pick<
  SaleOrder,
  | 'receiverName'
  | 'receiverPhone'
  | 'receiverProvince'
  | 'receiverCity'
  | 'receiverDistrict'
  | 'receiverAddress'
>
type Delivery = Receiver & Pick<Editor, 'enableDelivery' | 'deliveryType' | 'expressNo' | 'expressCompany'>

const receiverOf = (from: Partial<Receiver>): Receiver => ({
  receiverName: from.receiverName ?? '',
  receiverPhone: from.receiverPhone ?? '',
  receiverProvince: from.receiverProvince ?? '',
  receiverCity: from.receiverCity ?? '',
  receiverDistrict: from.receiverDistrict ?? '',
  receiverAddress: from.receiverAddress ?? '',
})

/** A copy travels with a parcel of its own. */
export const readDelivery = (order: Partial<SaleOrder>, asCopy: boolean): Delivery => ({
  enableDelivery: order.enableDelivery === 1,
  deliveryType: order.deliveryType === BY_EXPRESS ? BY_EXPRESS : 1,
  expressNo: (!asCopy && order.expressOrder?.expressNo) || '',
  expressCompany: (!asCopy && order.expressOrder?.expressCompany) || '',
  ...receiverOf(order),
})

type DeliveryBody = Receiver &
  Pick<SaleOrderBody, 'enableDelivery' | 'deliveryType' | 'expressNo' | 'expressCompany'>

/** What doesn't belong to the chosen way stays here. */
export function sendDelivery(delivery: Delivery): DeliveryBody {
  const { enableDelivery, deliveryType, expressNo, expressCompany } = delivery
  const isExpress = enableDelivery && deliveryType === BY_EXPRESS
  return {
    enableDelivery: enableDelivery ? 1 : 0,
    deliveryType: enableDelivery ? deliveryType : 0,
    ...receiverOf(enableDelivery && !isExpress ? delivery : {}),
    expressNo: isExpress ? expressNo : '',
    expressCompany: isExpress ? expressCompany : '',
  }
}

// --- The customer's address book ---

export function applyAddress(editor: Editor, address: Partial<PartyAddress>) {
  editor.receiverName = address.receiver ?? ''
  editor.receiverPhone = address.receiverPhone ?? ''
  editor.receiverProvince = address.province ?? ''
  editor.receiverCity = address.city ?? ''
  editor.receiverDistrict = address.district ?? ''
  editor.receiverAddress = address.detailAddress ?? ''
}

/** Addresses belong to their customer: another one brings his own. */
export function followParty(editor: Editor) {
  editor.latest.addresses.drop()
  editor.addressBook = []
  editor.addressBookState = 'loading'
  applyAddress(editor, {})
  void loadCustomerAddresses(editor)
}

const hasStoredBook = ({ customerId, isWalkInParty }: Editor) => customerId > 0 && !isWalkInParty

/** The usual address is filled in where there is none yet. */
export async function loadCustomerAddresses(editor: Editor) {
  if (!hasStoredBook(editor)) {
    editor.addressBookState = 'ready'
    return
  }
  const { customerId } = editor
  const isLatest = editor.latest.addresses()
  if (editor.addressBookState === 'failed') editor.addressBookState = 'loading'
  try {
    const customer = await fetchCustomerView(customerId)
    if (!customer || !isLatest()) return
    const book = customer.addressList ?? []
    editor.addressBook = book
    editor.addressBookState = 'ready'
    const usual = book.find(({ isDefault }) => isDefault === 1) ?? book[0]
    if (usual && !editor.receiverName) applyAddress(editor, usual)
  } catch (error) {
    if (!isLatest()) return
    console.warn('[sale-add addr]', error)
    if (editor.addressBookState !== 'ready') editor.addressBookState = 'failed'
  }
}

export function findAddressProblem(editor: Editor, address: PartyAddress): string {
  if (!editor.partyKind && !editor.customerId) return '请先选择客户'
  if (!address.receiver.trim() || !address.receiverPhone.trim()) return '请填写收货人和电话'
  return formatRegion(address) && address.detailAddress.trim() ? '' : '请选择地区并填写详细地址'
}

const isSameAddress = (one: PartyAddress, other: PartyAddress) =>
  one.receiver === other.receiver &&
  one.receiverPhone === other.receiverPhone &&
  one.detailAddress === other.detailAddress &&
  formatRegion(one) === formatRegion(other)

/** Takes the place of the entry as it was, or becomes the last one; what a lost reply has left there isn't doubled. */
function putAddress(book: readonly PartyAddress[], address: PartyAddress, old = address): PartyAddress[] {
  const placeOf = (entry: PartyAddress) => book.findIndex((other) => isSameAddress(other, entry))
  const at = placeOf(old) < 0 ? placeOf(address) : placeOf(old)
  const { id = 0, isDefault = book.length ? 0 : 1 } = book[at] ?? {}
  const kept = { ...address, id, isDefault }
  return at < 0 ? [...book, kept] : book.with(at, kept)
}

/** Keeps the entry, in place of the one at `index` if there is one, and uses it. True when it was kept. */
export async function saveAddress(editor: Editor, entry: PartyAddress, index: number): Promise<boolean> {
  const { addressBook, customerId } = editor
  const address = {
    ...entry,
    receiver: entry.receiver.trim(),
    receiverPhone: entry.receiverPhone.trim(),
    detailAddress: entry.detailAddress.trim(),
    sort: 0,
  }
  let book = addressBook
  if (hasStoredBook(editor)) {
    // The whole book is replaced: one that wasn't read would be lost.
    if (editor.addressBookState !== 'ready') {
      void loadCustomerAddresses(editor)
      showToast('地址簿尚未加载，请稍后再试')
      return false
    }
    try {
      const customer = await fetchCustomerView(customerId)
      if (!customer) return false
      // With what another counter has written into it since.
      book = putAddress(customer.addressList ?? [], address, addressBook[index])
      await saveCustomerAddresses(customerId, book)
    } catch (error) {
      console.warn('[sale-add addrSave]', error)
      return false
    }
    if (editor.customerId !== customerId) return true
  } else book = putAddress(book, address, addressBook[index])
  editor.addressBook = book
  applyAddress(editor, address)
  if (!hasStoredBook(editor)) showToast('已添加（本地地址）')
  else {
    showToast('地址已保存', { icon: 'success' })
    // New entries get their ids there.
    void loadCustomerAddresses(editor)
  }
  return true
}
