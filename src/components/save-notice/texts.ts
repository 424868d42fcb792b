import type { SaveNotice } from '@/utils/saves/saves'

/** What a save's notice says, and what its buttons are called. */
export function describeNotice({ save, kind, state, message }: SaveNotice) {
  const { verb = '保存' } = kind
  const step = save.ending?.state === 'refused' ? save.ending.step : save.sent
  const noun = kind.steps.find(({ name }) => name === step)?.noun ?? kind.noun
  const record = save.name ? `${noun}「${save.name}」` : noun
  if (state === 'checking') return { title: `正在确认是否已${verb}…`, detail: record }
  if (state === 'saved')
    return { title: `${record}已${verb}`, detail: '', drop: '知道了', go: kind.pageOf && '查看' }
  if (state === 'refused') {
    const go = save.form ? '返回修改' : ''
    return { title: `${record}没有${verb}`, detail: message, drop: go ? '放弃' : '知道了', go }
  }
  const detail = `没有查到这次${verb}的记录，可以重新发送`
  return { title: `${record}可能没有${verb}`, detail, drop: '放弃', go: '重新发送' }
}
