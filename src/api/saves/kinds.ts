import type { SaveKind } from '@/utils/saves/saves'

/**
 * Every kind of save by its name: what the device kept is taken up again at the next launch, before any form is
 * open. A new kind gets its line here.
 */
const kinds: Record<string, () => Promise<SaveKind>> = {
  customer: async () => (await import('./customer')).customerSave,
  supplier: async () => (await import('./supplier')).supplierSave,
  'sale-order': async () => (await import('./sale-order')).saleOrderSave,
}

export const loadSaveKind = async (name: string) => kinds[name]?.()
