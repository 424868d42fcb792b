import { shallowRef, watch } from 'vue'
import { fetchEnabledWarehouses, isStoreStock } from '@/api/warehouses'
import { useChoices, type Choices } from '@/components/form-frame/choices'
import type { Warehouse } from './composition'
import type { Order } from './order'

interface WarehouseChoice extends Warehouse {
  isOwn: boolean
}

/** The warehouses of the order's store: where its goods lie, come from and go to. */
export function useWarehouses(order: Order) {
  const choices = shallowRef<Choices<WarehouseChoice>>(useChoices('assembly wh', async () => []))

  /** Each store has a list of its own: a late one of the store before fills nothing. */
  function load() {
    const { storeId } = order
    choices.value = useChoices('assembly wh', async () => {
      const list = (await fetchEnabledWarehouses(storeId)).map(({ id, name, warehouseType }) => ({
        warehouseId: id,
        warehouseName: name,
        isOwn: isStoreStock({ warehouseType }),
      }))
      // What a saved order has booked stays there until somebody moves it.
      const used = order.saved?.storeId === storeId ? order.saved.warehouses : []
      for (const place of used) {
        const isListed = list.some(({ warehouseId }) => warehouseId === place.warehouseId)
        if (!isListed && place.warehouseId > 0) list.push({ ...place, isOwn: false })
      }
      return list
    })
    void choices.value.load()
  }

  function move(place: Warehouse, id: number) {
    const { warehouseName = '' } = choices.value.list.find(({ warehouseId }) => warehouseId === id) ?? {}
    Object.assign(place, { warehouseId: id, warehouseName })
  }

  /** What lies in none of them moves to the store's own stock. */
  function fit(list: WarehouseChoice[]) {
    const usual = list.find(({ isOwn }) => isOwn) ?? list[0]
    if (!usual) return
    for (const place of [order, ...order.parts]) {
      const isListed = list.some(({ warehouseId }) => warehouseId === place.warehouseId)
      if (!isListed) move(place, usual.warehouseId)
    }
  }

  watch(() => order.storeId, load)
  watch(() => choices.value.list, fit, { flush: 'sync' })

  return { choices, load, move }
}
