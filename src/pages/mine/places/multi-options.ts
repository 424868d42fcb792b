/** A missing id counts as 0, a missing label as empty. */
export interface MultiPickerOption {
  id?: number
  label?: string
}

const idsOf = (options: MultiPickerOption[]) => options.map((option) => option.id ?? 0)

/** The choice to start from. */
export const cleanSelection = (ids: Array<number | null | undefined>): number[] =>
  ids.flatMap((id) => (id && id > 0 ? [id] : []))

export function findOptions(options: MultiPickerOption[], text: string): MultiPickerOption[] {
  const wanted = text.trim()
  return wanted ? options.filter((option) => option.label?.includes(wanted)) : options
}

export const toggleId = (selection: number[], id: number): number[] =>
  selection.includes(id) ? selection.filter((chosen) => chosen !== id) : [...selection, id]

/** All means every option there is, whatever the search shows. */
export const isAllSelected = (selection: number[], options: MultiPickerOption[]): boolean =>
  options.length > 0 && idsOf(options).every((id) => selection.includes(id))

export const toggleAll = (selection: number[], options: MultiPickerOption[]): number[] =>
  isAllSelected(selection, options) ? [] : idsOf(options)
