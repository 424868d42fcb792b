/*
 * Maps the name of a save to a loader for its description, so that a save known only by its stored
 * name can be taken up again. Each loader imports its module when called, which keeps the forms'
 * modules unloaded until one is needed. `loadSaveKind` does the lookup, and `saveKindNames` gives
 * the names without loading anything.
 */
import type { SaveKind } from '@/utils/saves/saves'

/**
 * Every kind of save by its name: what the device kept is taken up again at the next launch, before any form is
 * open. A new kind gets its line here.
 */
const kinds: Record<string, () => Promise<SaveKind>> = {
  // The keys are what a kept save is found by. Renaming one leaves saves that a device stored
  // under the old name without a kind.
  customer: async () => (await import('./customer')).customerSave,
  supplier: async () => (await import('./supplier')).supplierSave,
  'customer-status': async () => (await import('./party-actions')).customerStatus,
  'customer-delete': async () => (await import('./party-actions')).customerDeletion,
  'supplier-status': async () => (await import('./party-actions')).supplierStatus,
  'supplier-delete': async () => (await import('./party-actions')).supplierDeletion,
  // The form's save and the short actions live in separate modules, so resuming `goods-delete`
  // loads `goods-actions` and not the form's module.
  goods: async () => (await import('./goods')).goodsSave,
  'goods-status': async () => (await import('./goods-actions')).goodsStatus,
  'goods-delete': async () => (await import('./goods-actions')).goodsDeletion,
  'package-status': async () => (await import('./goods-actions')).packageStatus,
  'package-delete': async () => (await import('./goods-actions')).packageDeletion,
  assembly: async () => (await import('./assembly')).assemblySave,
  'assembly-void': async () => (await import('./assembly')).assemblyVoid,
  disassembly: async () => (await import('./assembly')).disassemblySave,
  'disassembly-void': async () => (await import('./assembly')).disassemblyVoid,
  recipe: async () => (await import('./recipe')).recipeSave,
  'recipe-delete': async () => (await import('./recipe')).recipeDeletion,
  // Receipts and payments share one module. Importing it a second time gives the module already
  // loaded, so separate loaders for saving and voiding cost nothing extra.
  receipt: async () => (await import('./settlement')).receiptSave,
  'receipt-void': async () => (await import('./settlement')).receiptVoid,
  payment: async () => (await import('./settlement')).paymentSave,
  'payment-void': async () => (await import('./settlement')).paymentVoid,
  account: async () => (await import('./account')).accountSave,
  'account-delete': async () => (await import('./account')).accountDeletion,
  'account-transfer': async () => (await import('./account-transfer')).transferSave,
  'account-transfer-delete': async () => (await import('./account-transfer')).transferDeletion,
  'document-change': async () => (await import('./document-change')).documentChange,
  'document-payment': async () => (await import('./document-payment')).documentPayment,
  'sale-order': async () => (await import('./sale-order')).saleOrderSave,
  'sale-return': async () => (await import('./trade-documents')).saleReturnSave,
  'sale-preorder': async () => (await import('./trade-documents')).salePreorderSave,
  'sale-quote': async () => (await import('./trade-documents')).saleQuoteSave,
  'purchase-order': async () => (await import('./trade-documents')).purchaseOrderSave,
  'purchase-return': async () => (await import('./trade-documents')).purchaseReturnSave,
  'purchase-preorder': async () => (await import('./trade-documents')).purchasePreorderSave,
  // This is the stock document; money moved between accounts goes by `account-transfer`.
  transfer: async () => (await import('./stock-documents')).transferSave,
  'transfer-void': async () => (await import('./stock-documents')).transferVoid,
  // Saving, voiding and confirming a stocktake are three kinds, since each is kept and resumed by
  // itself.
  stocktake: async () => (await import('./stock-documents')).stocktakeSave,
  'stocktake-void': async () => (await import('./stock-documents')).stocktakeVoid,
  'stocktake-confirm': async () => (await import('./stock-documents')).stocktakeConfirm,
  store: async () => (await import('./shop')).storeSave,
  warehouse: async () => (await import('./shop')).warehouseSave,
  'store-delete': async () => (await import('./shop')).storeDeletion,
  'warehouse-delete': async () => (await import('./shop')).warehouseDeletion,
  'staff-delete': async () => (await import('./shop')).staffDeletion,
  'shop-info': async () => (await import('./shop')).shopInfoSave,
}

/**
 * An unlisted name gives undefined instead of throwing, so the caller must check the result before
 * using it.
 */
export const loadSaveKind = async (name: string) => kinds[name]?.()
export const saveKindNames = Object.keys(kinds)
