import { inkOf } from '@/utils/inks'

/** The way of the money runs from one account's colour into the other's. */
export const wayOf = (from: string, to: string) => ({
  background: `linear-gradient(${inkOf(from).bar}, ${inkOf(to).bar})`,
})
