import { inject, provide, reactive, shallowReactive, shallowRef, type InjectionKey } from 'vue'
import { fetchPriceLevels } from '@/api/customers'
import {
  fetchGoodsAttributeList,
  fetchGoodsCategoryList,
  fetchGoodsSnList,
  fetchGoodsSpecList,
  fetchGoodsUnitList,
} from '@/api/goods'
import { fetchAllPages } from '@/api/lists'
import type { Category, SystemSetting } from '@/api/records'
import { fetchSystemSetting } from '@/api/settings'
import { uploadImage } from '@/api/upload'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { useChoices } from '@/components/form-frame/choices'
import { showToast } from '@/platform/feedback'
import { sortPriceLevels } from '@/utils/price-levels'
import { fillBlankInitialCosts } from './prices'
import { newGoodsForm, skusOf, type GoodsForm, type GoodsLists } from './record'
import { figuresAt } from './stock'
import { storedSku } from './variants'

/** The goods in the form, what it is chosen from, and what is still on its way. */
function createEditor(draft?: GoodsForm) {
  const form = reactive(draft ?? newGoodsForm())
  const choices = {
    units: useChoices('goods unit', () => fetchAllPages(fetchGoodsUnitList, {})),
    levels: useChoices('goods priceLevel', async () => {
      const levels = (await fetchPriceLevels(1, 100))?.list ?? []
      return sortPriceLevels(levels.filter(({ status }) => status === 1))
    }),
    attributes: useChoices('goods attr', async () =>
      (await fetchAllPages(fetchGoodsAttributeList, {})).filter(({ status }) => status === 1),
    ),
    specs: useChoices('goods spec', async () => (await fetchGoodsSpecList())?.list),
    categories: useChoices<Category>('goods cate', async () => (await fetchGoodsCategoryList())?.list),
    warehouses: useChoices('goods warehouse', fetchEnabledWarehouses),
  }
  const lists: GoodsLists = {
    get units() {
      return choices.units.list
    },
    get levels() {
      return choices.levels.list
    },
    get warehouses() {
      return choices.warehouses.list
    },
    get attributes() {
      return choices.attributes.list
    },
    get specs() {
      return choices.specs.list
    },
  }

  /** Which ways of tracking the shop uses; none until that is known. */
  const tenant = shallowRef<Partial<SystemSetting> | null>(null)
  async function loadTenant() {
    try {
      tenant.value = (await fetchSystemSetting()) ?? {}
    } catch (error) {
      console.warn('[goods sys]', error)
    }
  }

  /** Pictures on their way; each answers whether it arrived. */
  const arriving = shallowReactive(new Set<Promise<boolean>>())
  /** Sends pictures that were picked, all at once, and hands each over when it is there. */
  function upload(files: readonly string[], tag: string, take: (path: string) => void) {
    const sent = files.map(async (file) => {
      try {
        take(await uploadImage(file))
        return true
      } catch (error) {
        console.warn(`[${tag}]`, error)
        showToast('图片上传失败')
        return false
      }
    })
    for (const picture of sent) {
      arriving.add(picture)
      void picture.then(() => arriving.delete(picture))
    }
    return Promise.all(sent)
  }

  async function load() {
    // Unit and prices are wanted first, tracking last.
    await Promise.all([...Object.values(choices).map((list) => list.load()), loadTenant()])
    // A price may have been typed before the warehouses were there.
    if (!form.id)
      for (const sku of skusOf(form)) fillBlankInitialCosts(form, sku, sku.purchasePrice, lists.warehouses)
  }

  /** The serials that stored goods have in stock, to be looked at. */
  async function loadSerials() {
    await choices.warehouses.load()
    const places = skusOf(form).flatMap((sku) =>
      lists.warehouses
        .filter(({ id }) => figuresAt(sku, id).stock)
        .map(({ id }) => ({ sku, warehouseId: id })),
    )
    await Promise.all(
      places.map(async ({ sku, warehouseId }) => {
        const skuId = storedSku(form, sku)?.id ?? 0
        try {
          const query = { goodsId: form.id, skuId, warehouseId, page: 1, pageSize: 500 }
          const rows = (await fetchGoodsSnList(query))?.list ?? []
          sku.serials[warehouseId] = rows.filter(({ status = 0 }) => status === 0).map(({ sn }) => sn)
        } catch (error) {
          console.warn('[goods sn]', error)
        }
      }),
    )
  }

  /** Lists and pictures that belong to what is saved. False when a picture failed: it would be missing without a word. */
  async function settle() {
    const pictures = Promise.all(arriving)
    await Promise.all(Object.values(choices).map((list) => list.settle()))
    return (await pictures).every(Boolean)
  }

  return { form, lists, choices, tenant, loadTenant, load, loadSerials, upload, arriving, settle }
}

export type GoodsEditor = ReturnType<typeof createEditor>
const editorKey: InjectionKey<GoodsEditor> = Symbol('goods editor')

export function provideEditor(draft?: GoodsForm): GoodsEditor {
  const editor = createEditor(draft)
  provide(editorKey, editor)
  return editor
}

/** For the parts of the form. */
export const useEditor = (): GoodsEditor => inject(editorKey)!
