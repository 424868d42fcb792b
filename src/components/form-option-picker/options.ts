/** A missing id counts as 0, a missing label as empty. `sub` is for the host; the sheet shows the label. */
export interface FormPickerOption {
  id?: number
  label?: string
  sub?: string
  /** Told beside the label: what sets this one apart. */
  badge?: string
}
