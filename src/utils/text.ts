/** Stands where there is no picture. */
export const firstLetter = (name = ''): string => [...name.trim()][0] ?? ''

/** A text that fits one display line: any white space becomes one no-break space. */
export function formatOneLine(text: string | null | undefined): string {
  return (text ?? '')
    .replace(/[\n\r\t\u3000]/g, ' ')
    .split(' ')
    .map((piece) => piece.trim())
    .filter(Boolean)
    .join('\u00a0')
}
