/** What is not there is shown as a dash; what is there unchanged. */
export const blankToDash = (text: string | null | undefined): string => (text?.trim() ? text : '—')

/** What a record says of itself, line by line. A "phone" can be called. */
export type Facts = Array<[label: string, value: string | undefined, kind?: 'phone']>
