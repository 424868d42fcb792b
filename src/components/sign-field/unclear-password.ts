import { confirm } from '@/platform/feedback'
import { mayBeBooked } from '@/utils/request'

/** A new password that nobody answered may hold all the same: whoever goes on with the old one would lock himself out. */
export function tellUnclearPassword(error: unknown) {
  if (!mayBeBooked(error)) return
  void confirm({
    title: '密码可能已经修改',
    content: '没有收到回复，新密码可能已经生效。如需重新登录，请先试新密码。',
    confirmText: '知道了',
    showCancel: false,
  })
}
