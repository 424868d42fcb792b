/** What texts say of a save; the first that fits counts. */
const senses = {
  // Nobody knows yet.
  open: /正在确认|没有网络/,
  refused: /没有(保存|入账|确认|作废|删除|停用)|重复|保存失败|429|出错/,
  unsure: /可能/,
  other: /登录|再按一次/,
  saved: /已(保存|入账|确认|修改|完成|新增|批量作废|作废|删除|停用|更新$)|成功/,
  /** Something could not be read, whoever asked for it; or the form says what it lacks. */
  failed: /./,
}
const ORDER = ['refused', 'unsure', 'saved', 'open', 'failed']

export const senseOf = (text) => Object.keys(senses).find((sense) => senses[sense].test(text))

/** Hears all that the program tells, and knows what its user is left to believe. */
export class Told {
  heard = []

  /** `shown`: all texts that can be seen now, each with its place; `fields`: what stands in the form below. */
  hear(shown, fields) {
    this.heard.push({ shown, fields })
  }

  forget() {
    this.heard = []
  }

  /** Another record may be saved meanwhile: a toast speaks of the form below it, a notice names its record. */
  isMine = (text, fields = []) => ![text, ...fields].some((one) => one.includes('丙字号'))

  believed() {
    let belief = 'nothing'
    /** Stands in a toast that has not gone by itself. */
    let isFresh = false
    for (const { shown, fields } of this.heard) {
      const mine = shown.filter(({ text }) => this.isMine(text, fields))
      const found = mine.map(({ text }) => senseOf(text))
      const sense = ORDER.find((one) => found.includes(one)) ?? ''
      const inToast = mine.find(({ place }) => place === 'toast')
      if (sense === 'failed') {
        if (belief === 'saved' && isFresh && inToast) belief = 'cut short'
        if (belief === 'nothing') belief = 'refused'
      } else if (sense && sense !== 'open') belief = sense
      isFresh = Boolean(inToast) && senseOf(inToast.text) === 'saved'
    }
    return belief
  }

  toString() {
    const moments = this.heard.map(({ shown }) => shown.map(({ text }) => text).join(' + '))
    return moments.filter(Boolean).join(' / ')
  }
}
