/** After so long out of sight a code counts again. */
const OUT_OF_SIGHT = 400
/** Two different codes in a row are two goods only so far apart. */
const NEXT_CODE = 600

/** Tells the goods that are held before the camera from those that come next. */
export function createRepeatFilter() {
  const sightings = new Map<string, { at: number; look: number }>()
  let look = 0
  let last = { code: '', at: -Infinity }

  return {
    /** The camera looked and saw no code. */
    miss: () => void look++,

    /** Whether a code that was read counts. While `isBlocked` none does, and none is taken for counted. */
    accept(code: string, now: number, isBlocked: boolean): boolean {
      look++
      const seen = sightings.get(code)
      // A slow phone may need longer than that for a single look.
      const isHeld = seen && (now - seen.at < OUT_OF_SIGHT || seen.look === look - 1)
      if (isHeld) sightings.set(code, { at: now, look })
      if (isHeld || isBlocked || (code !== last.code && now - last.at < NEXT_CODE)) return false
      sightings.set(code, { at: now, look })
      last = { code, at: now }
      return true
    },
  }
}
