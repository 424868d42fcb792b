import { reactive, ref, shallowRef } from 'vue'
import type { Named, ShopInfo, ShopInfoBody } from '@/api/records'
import { fetchIndustryList, fetchShopInfo, fetchStoreArea } from '@/api/shop'
import { useChoices, type Choices } from '@/components/form-frame/choices'
import type { RegionNames } from '@/components/region-field/regions'
import { useLatest } from '@/utils/latest'

/** What is typed about the shop. */
export interface ShopForm {
  name: string
  logo: string
  businessPattern: string
  industryId: number
  /** Shown for an industry that is no longer on offer. */
  industryName: string
  headerPhone: string
  region: RegionNames
  headerAddress: string
}

/** Only what the record lacks is empty; names that aren't known any more are kept. */
export function toShopForm(shop: Partial<ShopInfo>): ShopForm {
  const [province = '', city = '', district = ''] = (shop.headerRegion ?? '').split(',')
  return {
    name: shop.name ?? '',
    logo: shop.logo ?? '',
    businessPattern: shop.businessPattern ?? '',
    industryId: shop.industryId ?? 0,
    industryName: shop.industryName ?? '',
    headerPhone: shop.headerPhone === '--' ? '' : (shop.headerPhone ?? ''),
    region: { province, city, district },
    headerAddress: shop.headerAddress ?? '',
  }
}

export const toShopBody = ({ region, industryName: _, ...form }: ShopForm): Required<ShopInfoBody> => ({
  ...form,
  name: form.name.trim(),
  headerPhone: form.headerPhone.trim(),
  headerAddress: form.headerAddress.trim(),
  headerRegion: [region.province, region.city, region.district].filter(Boolean).join(','),
})

export interface ShopEditor {
  form: ShopForm
  /** The record that it was filled with. */
  opened: object | null
  state: 'ready' | 'loading' | 'failed'
  industries: Choices<Named>
  regions: Choices<ShopRegion>
  /** Fills the form with what the service has now. */
  load(): Promise<void>
}
type ShopRegion = NonNullable<ShopInfo['areaTree']>[number]

/** The shop's own record in a form. It is read from the service each time, so that nobody's change is undone. */
export function useShopForm(): ShopEditor {
  const form = ref(toShopForm({}))
  const state = ref<ShopEditor['state']>('loading')
  const brought = shallowRef<Pick<ShopInfo, 'industryList' | 'areaTree'>>({})
  const opened = shallowRef<object | null>(null)
  const latest = useLatest()

  const industries = useChoices<Named>(
    'industry-list',
    async () => brought.value.industryList ?? (await fetchIndustryList())?.list,
  )
  const regions = useChoices<ShopRegion>(
    'store area',
    async () => brought.value.areaTree ?? (await fetchStoreArea())?.list,
  )

  async function load() {
    const isLatest = latest()
    state.value = 'loading'
    try {
      const shop = await fetchShopInfo()
      if (!isLatest()) return
      state.value = shop ? 'ready' : 'failed'
      if (!shop) return
      brought.value = {
        industryList: shop.industryList?.length ? shop.industryList : undefined,
        areaTree: shop.areaTree?.length ? shop.areaTree : undefined,
      }
      form.value = toShopForm(shop)
      const { industryList: _, areaTree: __, ...record } = shop
      opened.value = record
      void industries.load()
    } catch (error) {
      console.warn('[shop-info]', error)
      if (isLatest()) state.value = 'failed'
    }
  }

  return reactive({ form, opened, state, industries, regions, load }) as ShopEditor
}
