import type { PickerBizType } from './types'

export interface PickerMode {
  isSale: boolean
  /** For what is put together of other goods: no managed goods, no filter. */
  isComposite: boolean
  offersPackages: boolean
  showsPrices: boolean
  showsTotal: boolean
  /** Goods go out, so that those without stock stand back. */
  takesOut: boolean
}

const COMPOSITE: PickerBizType[] = ['package', 'bom', 'assembly', 'disassembly']

/** `isOffer`: what is agreed on now goes out later, and may have to be bought first. */
export function readPickerMode(bizType: PickerBizType, isOffer = false): PickerMode {
  const isSale = !bizType || bizType === 'sale' || bizType === 'sale_return'
  const isComposite = COMPOSITE.includes(bizType)
  const isMove = bizType === 'transfer' || bizType === 'stocktake'
  return {
    isSale,
    isComposite,
    offersPackages: isSale,
    showsPrices: bizType !== 'transfer',
    showsTotal: !isComposite && !isMove,
    takesOut: bizType === 'transfer' || (isSale && bizType !== 'sale_return' && !isOffer),
  }
}
