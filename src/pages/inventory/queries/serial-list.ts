/*
 * Keeps the state of a paged list of serials together with its two filters and their menus. The
 * loader reads the filters at the moment it runs, so a choice is stored first and the list
 * reloaded after it. The menu labels are computed from the same refs and follow by themselves.
 */
import { computed, ref } from 'vue'
import { fetchSnList } from '@/api/inventory'
import type { SerialRow } from '@/api/records'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { useChoices } from '@/components/form-frame/choices'
import { usePagedList } from '@/components/paged-list/paged-list'
import { onPageShow } from '@/platform/pages'
import { SERIAL_FILTERS, toSerialRow, type ShownSerial } from './serials'

/** The serials of the shop, narrowed by text, warehouse and whether they are still there. */
export function useSerials(tag: string, pageSize: number, onReload = () => {}) {
  const warehouseId = ref(0)
  const status = ref(0)
  const openMenu = ref('')

  const list = usePagedList<SerialRow, ShownSerial>({
    tag,
    domains: ['stock'],
    pageSize,
    // A row without an id (0) is told apart by its serial number.
    key: ({ id, sn }) => id || sn,
    toRow: toSerialRow,
    load({ page, pageSize, keyword }) {
      // Only the first page counts as a reload; later pages add to what is shown.
      if (page === 1) onReload()
      return fetchSnList(page, pageSize, keyword, keyword, status.value, warehouseId.value, 0, 0)
    },
  })
  const warehouses = useChoices(`${tag} warehouse`, fetchEnabledWarehouses)
  onPageShow(() => void setTimeout(() => void warehouses.load(), 200))

  const menus = computed(() => [
    {
      key: 'warehouse',
      label: warehouses.list.find(({ id }) => id === warehouseId.value)?.name || '全部仓库',
      isSet: warehouseId.value > 0,
    },
    {
      key: 'status',
      label: SERIAL_FILTERS.find(({ value }) => value === status.value)!.label,
      isSet: status.value > 0,
    },
  ])

  // Unlike the status, the same warehouse chosen again reloads the list, and the open menu is left
  // to the caller.
  function chooseWarehouse(id: number) {
    warehouseId.value = id
    void list.reload()
  }

  function chooseStatus(value: number) {
    openMenu.value = ''
    // The menu closes in any case, but an unchanged status isn't fetched again.
    if (value === status.value) return
    status.value = value
    void list.reload()
  }

  return { list, warehouses, warehouseId, status, openMenu, menus, chooseWarehouse, chooseStatus }
}
export type SerialList = ReturnType<typeof useSerials>
