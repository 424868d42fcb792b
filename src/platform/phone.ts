/** Browsers give the clipboard to secure addresses alone: elsewhere it rejects. */
export const copyText = async (text: string): Promise<void> => navigator.clipboard.writeText(text)

/** Hands the number to the phone's dialler. */
export function dial(number: string) {
  location.href = `tel:${encodeURIComponent(number)}`
}

/** Opens a web address outside the application. Only web addresses: a link may come from anywhere. */
export function openInBrowser(url: string) {
  if (!/^https?:\/\//i.test(url)) throw new Error('not a web address')
  window.open(url, '_blank', 'noopener,noreferrer')
}
