/*
 * Explains goods form fields in a dialog without a cancel button: the title passed in heads it and
 * is also the key that picks its text from HINTS.
 */
import { confirm } from '@/platform/feedback'

const HINTS = {
  多规格: '开启后按「规格 × 规格值」组合生成 SKU，价格与库存需按 SKU 分别设置。',
  规格: '按「规格名称 × 规格值」组合生成 SKU，如：尺寸（S/M/L）。可添加多组规格，组间取值自由组合。',
  序列号管理: '开启后出入库可对一物一码商品扫码核销，初始库存需录入序列号（SN）。',
  批次管理: '开启后出入库必须填写批次信息，开单时该商品批次为必填项，初始库存按批次录入。',
  保质期管理: '开启后需填写保质期天数，初始库存按批次录入生产日期，系统自动计算到期日期。',
  库存预警:
    '开启后按仓库设置最低/安全/最高库存，低于安全库存会进入首页预警列表；建议补货量 = 最高库存 − 最新库存。',
}
export type FieldTitle = keyof typeof HINTS

export const showFieldHint = (title: FieldTitle) =>
  confirm({ title, content: HINTS[title], showCancel: false, confirmText: '知道了' })
