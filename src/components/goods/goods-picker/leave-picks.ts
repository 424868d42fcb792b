import { confirm } from '@/platform/feedback'

/** Whether the picker may close without its new picks: nobody's are thrown away unasked. */
export const leavePicks = async (count: number, into = '明细'): Promise<boolean> =>
  !count ||
  confirm({
    title: '放弃本次选择',
    content: `本次新选的 ${count} 行商品尚未确认，放弃后不会加入${into}。`,
    confirmText: '放弃',
    cancelText: '继续选择',
  })
