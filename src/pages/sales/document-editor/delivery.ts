import { reactive } from 'vue'
import type { SaleOrder } from '@/api/records'

/** Where the goods go: to an address, by express, or with the customer. */
export function useDelivery() {
  const state = reactive({
    isOn: true,
    /** 1 to an address, 2 by express. */
    type: 1,
    expressNo: '',
    expressCompany: '',
    receiverName: '',
    receiverPhone: '',
    receiverProvince: '',
    receiverCity: '',
    receiverDistrict: '',
    receiverAddress: '',
  })

  function take(order: Partial<SaleOrder>, asCopy: boolean) {
    const { receiverName = '', receiverPhone = '', receiverProvince = '' } = order
    const { receiverCity = '', receiverDistrict = '', receiverAddress = '' } = order
    Object.assign(state, {
      isOn: order.enableDelivery === 1,
      type: order.deliveryType === 2 ? 2 : 1,
      ...{ receiverName, receiverPhone, receiverProvince, receiverCity, receiverDistrict, receiverAddress },
      expressNo: asCopy ? '' : (order.expressOrder?.expressNo ?? ''),
      expressCompany: asCopy ? '' : (order.expressOrder?.expressCompany ?? ''),
    })
  }

  function body() {
    const toAddress = state.isOn && state.type === 1
    const byExpress = state.isOn && state.type === 2
    const receiver = (text: string) => (toAddress ? text : '')
    return {
      enableDelivery: state.isOn ? 1 : 0,
      deliveryType: state.isOn ? state.type : 0,
      receiverName: receiver(state.receiverName),
      receiverPhone: receiver(state.receiverPhone),
      receiverProvince: receiver(state.receiverProvince),
      receiverCity: receiver(state.receiverCity),
      receiverDistrict: receiver(state.receiverDistrict),
      receiverAddress: receiver(state.receiverAddress),
      expressNo: byExpress ? state.expressNo : '',
      expressCompany: byExpress ? state.expressCompany : '',
    }
  }

  return { state, take, body }
}
export type Delivery = ReturnType<typeof useDelivery>
