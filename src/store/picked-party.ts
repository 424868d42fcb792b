import { handOff } from './hand-off'

/** A party that was chosen on the picker. An id of 0 means no particular one. */
export interface PickedParty {
  /** 0 customer, 1 supplier. */
  kind: number
  id: number
  name: string
  debt: number
  priceLevelId: number
  priceLevelName: string
  contact: string
  mobile: string
  /** 1 was made by the system, such as the walk-in party. */
  source: number
  /** Percent; 0 for a supplier. */
  discount: number
}

const slot = handOff<Partial<PickedParty>>()

export const setPickedParty = (party: Partial<PickedParty>) => slot.put(party)

/** The screen below the picker takes the choice when it is shown again; then the slot is empty. */
export function takePickedParty(): PickedParty | null {
  const taken = slot.take()
  return taken && { ...emptyParty, ...taken }
}

export const emptyParty: PickedParty = {
  kind: 0,
  id: 0,
  name: '',
  debt: 0,
  priceLevelId: 0,
  priceLevelName: '',
  contact: '',
  mobile: '',
  source: 0,
  discount: 0,
}
