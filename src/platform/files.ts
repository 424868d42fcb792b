import { confirm } from './feedback'

/** "failed": there is a share sheet, but it did not take the file, which was saved instead. */
type Sharing = 'shared' | 'saved' | 'dismissed' | 'failed'

/** Offers a text file through the share sheet, or as a download where there is none. */
export function shareTextFile(name: string, text: string, title = name): Promise<Sharing> {
  return shareFile(new File([text], name, { type: 'text/plain;charset=utf-8' }), title)
}

export async function shareFile(file: File, title = file.name): Promise<Sharing> {
  const outcome = await offerFile(file, title)
  if (outcome === 'shared' || outcome === 'dismissed') return outcome
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return outcome === 'none' ? 'saved' : 'failed'
}

/** Hands a file to the share sheet; "none" where the browser has none for such files. */
export async function offerFile(
  file: File,
  title = file.name,
): Promise<'shared' | 'dismissed' | 'failed' | 'none'> {
  if (!navigator.canShare?.({ files: [file] })) return 'none'
  try {
    await navigator.share({ files: [file], title })
    return 'shared'
  } catch (error) {
    const { name } = error as Error
    if (name === 'AbortError') return 'dismissed'
    if (name !== 'NotAllowedError') return 'failed'
  }
  // Browsers open the sheet right after a tap only, and the file took its time.
  const isAgreed = await confirm({ content: `「${title}」已准备好`, confirmText: '发送' })
  if (!isAgreed) return 'dismissed'
  return navigator.share({ files: [file], title }).then(
    () => 'shared',
    (error: Error) => (error.name === 'AbortError' ? 'dismissed' : 'failed'),
  )
}

/** A downloaded file under a name of its own. */
export async function nameFile(filePath: string, name: string): Promise<File> {
  const content = await (await fetch(filePath)).blob()
  return new File([content], name, { type: content.type })
}

/** Opens a downloaded document (a PDF) in the phone's viewer. */
export function openDocument(filePath: string) {
  if (!window.open(filePath, '_blank')) throw new Error('the viewer did not open')
}
