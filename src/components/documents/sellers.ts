import { computed } from 'vue'
import { fetchPeople, type PersonChoice } from '@/api/people'
import { fetchSystemSetting } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import { readUserInfo } from '@/utils/session'

/** Who a document is made by: the user himself, until another is chosen. */
export interface Seller {
  salesmanId: number
  salesmanName: string
}

/** The staff, and the salesmen where the shop links them to customers or `everybody` is meant. Who has left it stays on his documents. */
export function useSellers(tag: string, of: Seller, { noun = '业务员', everybody = false } = {}) {
  const source = useChoices(`${tag} salesmen`, async () => {
    const withSalesmen = everybody || (await fetchSystemSetting())?.enableStaffCustomerLink === 1
    return (await fetchPeople({ enabled: true, withSalesmen })).sellers
  })

  const options = computed((): PersonChoice[] => {
    const { salesmanId: id, salesmanName: name } = of
    const isListed = source.list.some((person) => person.id === id)
    return isListed || id <= 0 ? source.list : [...source.list, { id, name: name || `${noun}#${id}` }]
  })
  const name = computed(() => options.value.find(({ id }) => id === of.salesmanId)?.name ?? '')

  function choose(id: number) {
    of.salesmanName = options.value.find((person) => person.id === id)?.name ?? ''
    of.salesmanId = id
  }

  /** For a new document, and a saved one without anybody. */
  function presetUser() {
    const { userId = 0, realName, name: ownName } = readUserInfo() ?? {}
    if (of.salesmanId > 0 || userId <= 0) return
    of.salesmanId = userId
    of.salesmanName = realName || ownName || '当前账号'
  }

  return { source, options, name, choose, presetUser }
}
