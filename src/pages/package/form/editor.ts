import { reactive, ref, watch, watchEffect } from 'vue'
import { fetchPriceLevels } from '@/api/customers'
import { fetchGoodsCategoryList, fetchGoodsUnitList, fetchSkuAll } from '@/api/goods'
import type { Category, SkuRow } from '@/api/records'
import { fetchEnabledWarehouses, isStoreStock } from '@/api/warehouses'
import { addPicture } from '@/components/attachment-strip/pictures'
import { useChoices } from '@/components/form-frame/choices'
import { hideLoading, showToast } from '@/platform/feedback'
import { showTimedLoading } from '@/utils/navigation'
import { sortPriceLevels } from '@/utils/price-levels'
import { pause } from '@/utils/tick'
import { fillLines, mergeSkuPool, unknownGoods, type LineEntry } from './lines'
import { settlePrices } from './prices'
import { newPackageForm, type PackageForm } from './record'

export type PackageEditor = ReturnType<typeof usePackageEditor>

/** The package in the form, what it is chosen from, and what is still on its way. */
export function usePackageEditor(draft?: PackageForm) {
  const form = reactive(draft ?? newPackageForm())
  const picker = reactive<LineEntry['picker']>({ isOpen: false, picks: [] })
  const entry: LineEntry = { form, picker, pool: new Map<number, SkuRow>() }

  const choices = {
    categories: useChoices<Category>('pkg cate', async () => (await fetchGoodsCategoryList())?.list),
    units: useChoices('pkg unit', async () =>
      ((await fetchGoodsUnitList({}))?.list ?? []).filter(({ id }) => id > 0),
    ),
    warehouses: useChoices('pkg warehouses', fetchEnabledWarehouses),
    levels: useChoices('pkg priceLevel', async () =>
      sortPriceLevels(((await fetchPriceLevels(1, 100))?.list ?? []).filter(({ status }) => status === 1)),
    ),
    /** All that a package can be made of: a scanned code is found without a request. */
    skus: useChoices('pkg skuPool', async () => {
      const skus = (await fetchSkuAll({ excludeManaged: 1 }))?.list ?? []
      mergeSkuPool(entry, skus)
      return skus
    }),
  }

  /** Goods that were asked for one by one, with whether an answer came; without one they are asked for again. */
  const others = new Map<number, Promise<boolean>>()
  async function learn(goodsId: number): Promise<boolean> {
    try {
      fillLines(entry, (await fetchSkuAll({ goodsId, includeDisabled: 1 }))?.list ?? [])
      return true
    } catch (error) {
      console.warn('[pkg others]', error)
      others.delete(goodsId)
      return false
    }
  }
  /** What has been disabled or got batches since may stay in a package, though none can be made of it any more. */
  async function learnOthers(): Promise<boolean> {
    const asked = unknownGoods(entry).map((id) => {
      const answer = others.get(id) ?? learn(id)
      others.set(id, answer)
      return answer
    })
    return (await Promise.all(asked)).every(Boolean)
  }
  watch(
    () => (choices.skus.list.length ? unknownGoods(entry).join() : ''),
    (ids) => ids && void learnOthers(),
  )

  watchEffect(() => settlePrices(form, choices.levels.list), { flush: 'sync' })

  /** Whose stock the picker shows. It doesn't belong to the package. */
  const warehouseId = ref(0)
  async function chooseWarehouse() {
    await choices.warehouses.load()
    const { list } = choices.warehouses
    warehouseId.value ||= (list.find(isStoreStock) ?? list[0])?.id ?? 0
  }

  /** What the page shows first is asked for first. */
  async function load() {
    const first = [choices.categories.load(), choices.units.load()]
    await pause(200)
    await Promise.all([...first, chooseWarehouse(), choices.levels.load(), choices.skus.load()])
  }

  function take(record: PackageForm) {
    Object.assign(form, record)
    fillLines(entry)
  }

  const isUploading = ref(false)
  /** Answers whether the picture arrived. */
  let upload: Promise<boolean> | undefined
  async function choosePicture() {
    if (isUploading.value) return
    const picked = addPicture('pkg upload', () => {
      isUploading.value = true
      showTimedLoading('上传中…', true)
      // Not before: whoever closes the album leaves it without an answer.
      upload = arrival
    })
    const arrival = picked.then((path) => {
      if (path) form.image = path
      if (isUploading.value) hideLoading()
      isUploading.value = false
      upload = undefined
      return !!path
    })
    await arrival
  }

  /**
   * Waits for what belongs to what is saved: the picture, and prices that are to follow the lines. False when one of them
   * failed: the picture would be missing without a word, and the package be sold for nothing.
   */
  async function settle() {
    if ((await upload) === false) return false
    if (!form.arePricesDue) return true
    await Promise.all([choices.levels.load(), choices.skus.load()])
    const isKnown = !choices.levels.hasFailed && !choices.skus.hasFailed && (await learnOthers())
    // Of a part that the service knows nothing about no price can follow.
    if (isKnown || !form.arePricesDue) return true
    showToast('价格加载失败，没有保存，请重试')
    return false
  }

  return { form, picker, entry, choices, warehouseId, load, take, isUploading, choosePicture, settle }
}
