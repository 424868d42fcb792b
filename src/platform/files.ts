/** "failed": there is a share sheet, but it did not take the file, which was saved instead. */
type Sharing = 'shared' | 'saved' | 'dismissed' | 'failed'

/** Offers a text file through the share sheet, or as a download where there is none. */
export function shareTextFile(name: string, text: string, title = name): Promise<Sharing> {
  return shareFile(new File([text], name, { type: 'text/plain;charset=utf-8' }), title)
}

export async function shareFile(file: File, title = file.name): Promise<Sharing> {
  let outcome: Sharing = 'saved'
  if (navigator.canShare?.({ files: [file] })) {
    try {
      await navigator.share({ files: [file], title })
      return 'shared'
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'dismissed'
      outcome = 'failed'
    }
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return outcome
}

/** Opens a downloaded document (a PDF) in the phone's viewer. */
export function openDocument(filePath: string) {
  if (!window.open(filePath, '_blank')) throw new Error('the viewer did not open')
}
