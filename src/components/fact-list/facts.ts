/** What is not there is shown as a dash; what is there unchanged. */
export const blankToDash = (text: string | null | undefined): string => (text?.trim() ? text : '—')

/** What a record says of itself, line by line. */
export type Facts = Array<[label: string, value: string | undefined]>
