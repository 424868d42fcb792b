/*
 * Reads stock, batches, expiry, warnings and serials, along with transfers, stocktakes,
 * assemblies, disassemblies and recipes. All calls are GETs except `checkSn`, which posts its
 * serials. Null and an empty list are dropped from the address, while 0 and an empty string are
 * sent. Some calls therefore turn an unset 0 into null or [] first, and others pass it on, so the
 * same 0 can mean no filter in one call and a literal 0 in another. Documents are read in two
 * steps: a paged list, then a view by id.
 */
import { get, post, type Extra } from './call'
import type {
  AssemblyOrder,
  AssemblyRow,
  BatchChoice,
  BatchRow,
  DisassemblyOrder,
  DisassemblyRow,
  ExpiryQuery,
  ExpiryRow,
  PagedList,
  Paging,
  Recipe,
  RecipeQuery,
  RecipeRow,
  SerialRecord,
  SerialRow,
  SnCheck,
  StockDistribution,
  StockDocQuery,
  StockQuery,
  StockRow,
  Stocktake,
  StocktakeRow,
  StockTransferRow,
  StockTotals,
  StockTransfer,
  WarehouseQty,
  WarningList,
  WarningQuery,
} from './records'

/**
 * Shared by `fetchSnList`, which drops filters left at 0, and `fetchSkuInStockSnList`, which sends
 * them.
 */
const SN_LIST = '/tenant/inventory/query/sn/list'
/** What is not chosen is not sent. */
const ifChosen = (value: number) => (value > 0 ? value : null)

/**
 * Warehouse 7 becomes [7] and goes out as one repeated key; 0 becomes [], which adds nothing to
 * the address, so the stock isn't narrowed to a warehouse.
 */
export const fetchStockList = (warehouseId: number, page: number, pageSize: number) =>
  get<PagedList<StockRow> | null>('/tenant/inventory/query/stock/list', {
    page,
    pageSize,
    warehouseIds: warehouseId > 0 ? [warehouseId] : [],
  })

/** The stock of up to 200 SKUs in one warehouse; one without stock may be missing. */
export const fetchSkuStocks = (warehouseId: number, skuIds: number[], extra?: Extra) =>
  get<PagedList<StockRow> | null>(
    '/tenant/inventory/query/stock/list',
    { page: 1, pageSize: skuIds.length, warehouseIds: [warehouseId], skuIdsCsv: skuIds.join(',') },
    extra,
  )

/** The stock of all warehouses, SKU by SKU. */
export const fetchStocks = (query: StockQuery) =>
  get<PagedList<StockRow> | null>('/tenant/inventory/query/stock/list', query)

/** Over everything that the same query lists. */
export const fetchStockTotals = (query: StockQuery) =>
  get<StockTotals | null>('/tenant/inventory/query/stock/stats', query)

/**
 * A row found here holds the goods, SKU and two dates that `fetchExpiryPlaces` needs to find its
 * warehouses.
 */
export const fetchExpiryList = (query: ExpiryQuery) =>
  get<PagedList<ExpiryRow> | null>('/tenant/inventory/query/expiry/list', query)

/** Where a batch lies, known by its two days. */
export const fetchExpiryPlaces = (
  batch: Pick<ExpiryRow, 'goodsId' | 'skuId' | 'productionDate' | 'expiryDate'>,
) => get<{ list?: WarehouseQty[] } | null>('/tenant/inventory/query/expiry/warehouseDetail', batch)

/**
 * `hideDisabled` is typed as the literal 1, so callers must pass it and can't choose another
 * value. A row's goods, SKU and `batchNo` are what `fetchBatchPlaces` takes.
 */
export const fetchBatchList = (query: Paging & { keyword: string; hideDisabled: 1 }) =>
  get<PagedList<BatchRow> | null>('/tenant/inventory/query/batch/list', query)

/** Where a batch lies, known by its number. */
export const fetchBatchPlaces = (batch: Pick<BatchRow, 'goodsId' | 'skuId' | 'batchNo'>) =>
  get<{ list?: WarehouseQty[] } | null>('/tenant/inventory/query/batch/warehouseDetail', batch)

export const fetchWarnings = (query: WarningQuery) =>
  get<WarningList | null>('/tenant/inventory/query/warning/list', query)

/** What became of one serial, newest first. */
export const fetchSerialRecords = (query: Paging & { snId: number }) =>
  get<PagedList<SerialRecord> | null>('/tenant/inventory/query/sn/flow/list', query)

/**
 * A `skuId` of 0 is sent as 0, since the parameters don't go through `ifChosen`.
 */
export const fetchStockDistribution = (params: { goodsId: number; skuId: number }) =>
  get<StockDistribution | null>('/tenant/inventory/query/stock/distribution', params)

/** `status`: 1 in stock, 2 gone out, 0 all. */
export const fetchSnList = (
  page: number,
  pageSize: number,
  keyword: string,
  sn: string,
  status: number,
  warehouseId: number,
  goodsId: number,
  skuId: number,
) =>
  get<PagedList<SerialRow> | null>(SN_LIST, {
    page,
    pageSize,
    status: ifChosen(status),
    keyword: keyword || null,
    sn: sn || null,
    warehouseIds: warehouseId > 0 ? [warehouseId] : [],
    goodsId: ifChosen(goodsId),
    skuId: ifChosen(skuId),
  })

/**
 * `status` is fixed at 1, in stock. Unlike in `fetchSnList`, a 0 for goods, SKU or warehouse isn't
 * dropped: the arguments (1, 0, 0, '', 1, 8) send `skuId=0` and a warehouse of 0. Only an empty
 * `sn` is turned into null and left out.
 */
export const fetchSkuInStockSnList = (
  goodsId: number,
  skuId: number,
  warehouseId: number,
  sn: string,
  page: number,
  pageSize: number,
  extra?: Extra,
) =>
  get<PagedList<SerialRow> | null>(
    SN_LIST,
    { page, pageSize, status: 1, goodsId, skuId, warehouseIds: [warehouseId], sn: sn || null },
    extra,
  )

/** Every batch of the SKU, with its stock in this warehouse. */
export const fetchOptionalBatches = (goodsId: number, skuId: number, warehouseId: number) =>
  get<{ list: BatchChoice[] } | null>('/tenant/inventory/query/batch/optional', {
    goodsId,
    skuId,
    warehouseId,
  })

/** A look-up: which of these serials are in stock, which were here before. */
export const checkSn = (sns: string[], extra?: Extra) =>
  post<SnCheck | null>('/tenant/inventory/query/sn/check', { sns }, extra)

/**
 * Without an `extra` parameter, this list and the stocktake list below run with the defaults of
 * `get`; the assembly and disassembly lists accept overrides.
 */
export const fetchTransferList = (query: StockDocQuery) =>
  get<PagedList<StockTransferRow> | null>('/tenant/inventory/stock/transfer/list', query)

export const fetchStockCheckList = (query: StockDocQuery) =>
  get<PagedList<StocktakeRow> | null>('/tenant/inventory/stock/check/list', query)

/**
 * The reply is typed as the record itself, so it isn't passed through `readDocument`, and this
 * call writes no half-hour copy.
 */
export const fetchTransferView = (id: number, extra?: Extra) =>
  get<StockTransfer | null>('/tenant/inventory/stock/transfer/view', { id }, extra)

export const fetchStockCheckView = (id: number, extra?: Extra) =>
  get<Stocktake | null>('/tenant/inventory/stock/check/view', { id }, extra)

export const fetchAssembleList = (query: StockDocQuery, extra?: Extra) =>
  get<PagedList<AssemblyRow> | null>('/tenant/inventory/stock/assemble/list', query, extra)

export const fetchDisassembleList = (query: StockDocQuery, extra?: Extra) =>
  get<PagedList<DisassemblyRow> | null>('/tenant/inventory/stock/disassemble/list', query, extra)

/**
 * Assemblies and disassemblies have separate paths and record types, so an id must go to the view
 * of the same kind as the list it came from.
 */
export const fetchAssembleView = (id: number, extra?: Extra) =>
  get<AssemblyOrder | null>('/tenant/inventory/stock/assemble/view', { id }, extra)

export const fetchDisassembleView = (id: number, extra?: Extra) =>
  get<DisassemblyOrder | null>('/tenant/inventory/stock/disassemble/view', { id }, extra)

export const fetchBomList = (params: RecipeQuery) =>
  get<PagedList<RecipeRow> | null>('/tenant/inventory/stock/bom/list', params)

/**
 * Takes the recipe's own id; with only goods and SKU in hand, `fetchBomByGoods` finds the recipe.
 */
export const fetchBomView = (id: number, extra?: Extra) =>
  get<Recipe | null>('/tenant/inventory/stock/bom/view', { id }, extra)

/** The recipe of a SKU; its `id` is above 0 when there is one. */
export const fetchBomByGoods = (goodsId: number, skuId: number, extra?: Extra) =>
  get<Partial<Recipe> | null>('/tenant/inventory/stock/bom/byGoods', { goodsId, skuId }, extra)
