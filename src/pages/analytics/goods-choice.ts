import type { SkuRow } from '@/api/records'

const marks = [
  ['enableBatch', '批次'],
  ['enableShelfLife', '保质期'],
  ['enableSerial', '序列号'],
] as const

/** One SKU to choose, with how its stock is tracked and its unit. */
export function toChoice(item: Partial<SkuRow>) {
  const unitName = item.units?.[0]?.unitName ?? ''
  const tracked = marks.filter(([key]) => item[key] === 1).map(([, mark]) => mark)
  return {
    goodsId: item.goodsId ?? 0,
    skuId: item.skuId ?? 0,
    name: item.name ?? '',
    spec: item.skuKey ?? item.spec ?? '',
    tagText: tracked.length ? `${tracked.join('/')} · ${unitName}` : unitName,
  }
}

export type GoodsChoice = ReturnType<typeof toChoice>
