export const textOrEmpty = (text: string | null | undefined): string => text ?? ''
export const textOrDefault = (text: string | null | undefined, fallback: string): string => text ?? fallback
export const numberOrZero = (value: number | null | undefined): number => value ?? 0
export const textLengthOrZero = (text: string | null | undefined): number => text?.length ?? 0
export const listLengthOrZero = (list: readonly unknown[] | null | undefined): number => list?.length ?? 0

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
