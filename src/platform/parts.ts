import { confirm, showToast } from './feedback'

/** Whether there is a newer program than the one that runs here: its parts have taken the place of ours. */
async function isOutdated(): Promise<boolean> {
  const script = document.querySelector('script[type=module][src]')?.getAttribute('src')
  try {
    const reply = await fetch(location.pathname, { cache: 'no-store' })
    return reply.ok && !!script && !(await reply.text()).includes(script)
  } catch {
    return false
  }
}

/** Says why a part of the program did not come: the line, or a new release, which can be loaded at once. */
export async function explainMissingPart(noun: string) {
  if (!(await isOutdated())) return showToast(`${noun}打开失败，请检查网络后重试`)
  const content = '程序已更新，重新加载后才能继续使用。尚未保存的内容请先保存。'
  if (await confirm({ title: '发现新版本', content, confirmText: '重新加载', cancelText: '稍后' })) {
    location.reload()
  }
}

/** For what comes with its first use. */
export async function loadPart<T>(noun: string, load: () => Promise<T>): Promise<T> {
  try {
    return await load()
  } catch (error) {
    void explainMissingPart(noun)
    throw error
  }
}
