import type { SaveNotice } from '@/utils/saves/saves'

/** A long name must not push out what became of it. The number of a document has half as wide characters. */
const MOST_OF_NAME = 14
function shorten(name: string) {
  const most = /^[\w-]+$/.test(name) ? 2 * MOST_OF_NAME : MOST_OF_NAME
  return name.length > most ? `${name.slice(0, most - 1)}…` : name
}

/** What a save's notice says, and what its buttons are called. `isOpen` tells that its form still is. */
export function describeNotice(
  { save, kind, state, message }: SaveNotice,
  isOpen: boolean,
  hasLine: boolean,
) {
  const verb = kind.verb?.(save.data) ?? '保存'
  const step = save.ending?.state === 'refused' ? save.ending.step : save.sent
  const noun = kind.steps.find(({ name }) => name === step)?.noun ?? kind.noun
  const record = save.name ? `${noun}「${shorten(save.name)}」` : noun
  switch (state) {
    case 'checking':
      return { title: hasLine ? `正在确认是否已${verb}…` : '没有网络，连上后自动继续' }
    case 'saved': {
      const canOpen = kind.pageOf && Object.values(save.booked).some((id) => id > 0)
      return { title: `${record}已${verb}`, drop: '知道了', go: canOpen ? '查看' : '' }
    }
    case 'changed': {
      const detail = '之后又有变动，没有再次发送，请核对'
      return { title: `${record}可能已${verb}`, detail, drop: '知道了', go: kind.pageOf ? '查看' : '' }
    }
    case 'refused': {
      const go = save.form ? '返回修改' : ''
      return { title: `${record}没有${verb}`, detail: message, drop: go ? '放弃' : '知道了', go }
    }
    default: {
      const detail = save.isRetyped
        ? `之后${verb}过相同的${noun}，若是同一笔，重新发送会重复`
        : `没有查到这次${verb}的记录，可以重新发送`
      return { title: `${record}可能没有${verb}`, detail, drop: isOpen ? '返回修改' : '放弃', go: '重新发送' }
    }
  }
}
