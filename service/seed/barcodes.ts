import type { BarcodeFacts } from '@/api/records'

const none: BarcodeFacts = {
  goodsName: '',
  goodsType: '',
  trademark: '',
  spec: '',
  manuName: '',
  manuAddress: '',
  image: '',
}

/** A few products that the public register knows and the shop does not sell yet. */
const facts: Record<string, Partial<BarcodeFacts>> = {
  '6901234567892': {
    goodsName: '茉莉蜜茶',
    goodsType: '食品>饮料>茶饮料',
    trademark: '清泉',
    spec: '500ml',
    manuName: '清泉饮品有限公司',
    manuAddress: '浙江省杭州市',
    price: 4,
  },
  '6923456789012': {
    goodsName: '苏打饼干',
    goodsType: '食品>休闲食品>饼干',
    trademark: '麦香坊',
    spec: '400g',
    manuName: '麦香坊食品有限公司',
    manuAddress: '广东省佛山市',
    price: 12.8,
  },
  '6934567890122': { goodsName: '中性笔', goodsType: '文具>书写工具', trademark: '晨光岛', spec: '0.5mm' },
}

export const barcodeFacts = (code: string): BarcodeFacts => ({ ...none, ...facts[code.trim()] })

/** Twelve digits with the check digit that a scanner wants. */
export function ean13(body: number): string {
  const sum = [...String(body)].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0)
  return `${body}${(10 - (sum % 10)) % 10}`
}
