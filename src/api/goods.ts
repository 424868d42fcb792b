/*
 * Looks up goods, SKUs, barcodes, serials, categories, units and specs, and adds categories or
 * edits attributes. SKU replies pass through `priceUnits` or `priceAllUnits` before the caller
 * gets them; the other replies come back as `get` or `post` gave them. That step also runs on a
 * null reply, so both functions must accept null, while a rejected request skips it.
 */
import { get, post, type Extra } from './call'
import type {
  Attribute,
  BarcodeFacts,
  Category,
  Goods,
  GoodsQuery,
  GoodsRow,
  GoodsSnRow,
  Named,
  PagedList,
  Paging,
  SkuList,
  SkuQuery,
  SharedWarnings,
  SkuRow,
  SpecGroup,
} from './records'
import { priceAllUnits, priceUnits } from './unit-prices'

export const fetchGoodsView = (id: number, extra?: Extra) =>
  get<Goods | null>('/tenant/goods/goods/mgr/view', { id }, extra)

/** A reply without `goodsId`, or with 0, means that no goods carry the barcode. */
export const fetchSkuByBarcode = (barcode: string) =>
  get<Partial<SkuRow> | null>('/tenant/goods/goods/sku/byBarcode', { barcode }).then(priceUnits)

export const fetchSkuAll = (params: SkuQuery) =>
  get<SkuList | null>('/tenant/goods/goods/sku/all', params).then(priceAllUnits)

/** With a customer: what he often buys. */
export const fetchSkuPage = (params: Paging & { name: string; customerId: number }) =>
  get<SkuList | null>('/tenant/goods/goods/sku/page', params).then(priceAllUnits)

/**
 * `categoryIds` of [4, 5] goes out as two repeated keys, and an empty `name` is still sent as
 * `name=`.
 */
export const fetchGoodsList = (params: GoodsQuery, extra?: Extra) =>
  get<PagedList<GoodsRow> | null>('/tenant/goods/goods/mgr/list', params, extra)

export const fetchGoodsCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/goods/goods/category/list')

/**
 * The reply is an `id` or null, so the caller must check it before using the new category.
 */
export const addGoodsCategory = (body: { name: string; parentId: number }) =>
  post<{ id: number } | null>('/tenant/goods/goods/category/add', body)

export const fetchGoodsUnitList = (params: Paging) =>
  get<PagedList<Named> | null>('/tenant/goods/goods/unit/list', params)

export const fetchGoodsAttributeList = (params: Paging & { status?: number }) =>
  get<PagedList<Attribute> | null>('/tenant/goods/goods/attribute/list', params)

/** Replaces its options and enables it. */
export const editGoodsAttribute = (body: Attribute) => post('/tenant/goods/goods/attribute/edit', body)

/**
 * Without `params` the address carries no paging. The reply is typed without a total, and on such
 * a reply `fetchAllPages` would stop after its first page.
 */
export const fetchGoodsSpecList = (params: Paging = {}) =>
  get<{ list: SpecGroup[] } | null>('/tenant/goods/goods/spec/list', params)

/**
 * All three ids are required and passed as they are, so a 0 is sent rather than left out.
 */
export const fetchGoodsSnList = (params: Paging & { goodsId: number; skuId: number; warehouseId: number }) =>
  get<PagedList<GoodsSnRow> | null>('/tenant/goods/goods/mgr/sn/list', params)

/** Public facts about a code that the catalogue lacks. */
export const fetchBarcodeQuery = (code: string) =>
  get<BarcodeFacts | null>('/tenant/barcode/query', { code }, { silent: true })

// --- Many goods at once; each answers how many it changed ---

const MANY = '/tenant/goods/goods/mgr'

/** A look-up. */
export const fetchSharedWarnings = (ids: number[]) =>
  post<SharedWarnings | null>(`${MANY}/batchWarningData`, { ids })
