/** What happens to the call. Delays are real time: beyond 1500 the phone has given up. */
export const faults = {
  none: {},
  'reply lost': { loseReply: true },
  'reply lost late': { loseReply: true, delay: 700 },
  'connection broken': { drop: true },
  'gateway down': { status: 502 },
  'too busy': { status: 429 },
  refused: { refuse: '名称重复' },
  slow: { delay: 900 },
  'timed out but booked': { delay: 2600 },
  'arrives after the phone gave up': { late: 1900 },
  'line gone at the tap': { offline: 'tap' },
  'line gone with the reply': { loseReply: true, offline: 'reply' },
  'token expired': { refuse: '登录已过期', code: 401 },
  'token expired, renewal fails': { refuse: '登录已过期', code: 401, renewal: { status: 429 } },
  'sign-in ended': { refuse: '登录已失效，请重新登录', code: 10010 },
}

/** What the user does after the tap. */
const acts = ['waits', 'waits', 'taps twice', 'goes back', 'reloads', 'looks elsewhere', 'saves another']

/** The same seed gives the same. */
export function chance(seed) {
  let state = seed >>> 0
  const random = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  return { random, pick: (list) => list[Math.floor(random() * list.length)] }
}

/** All that is random about a save, but for what its user answers. */
export function draw(name, kind, { random, pick }) {
  const fault = pick(Object.keys(faults))
  // A call that is sent again at once leaves nobody the time for anything.
  const hasCounter = random() < 1 / 3 && !kind.isAlone && fault !== 'token expired'
  const isEarly = hasCounter && random() < 0.3 && Boolean(kind.elsewhere)
  const mayFollow = {
    // What the form itself refuses goes with its page.
    reloads: !isEarly,
    'saves another': Boolean(kind.hasNeighbour) && fault !== 'sign-in ended',
  }
  return {
    ...{ name, kind, fault },
    act: pick(acts.filter((one) => mayFollow[one] ?? true)),
    counter: isEarly ? 'before the tap' : hasCounter ? 'meanwhile' : '',
    /** Equal to one that this phone has saved before. */
    isEqual: random() < 0.1 && !kind.edited && !kind.source && !kind.isOnce,
    knowsDaysAlone: random() < 0.1,
    failingReads: pick([0, 0, 1, 2]),
    offlineFor: 200 + random() * 1000,
    /** Most act at once, some while it is being looked for. */
    actsAfter: random() ** 3 * 1500,
  }
}

/**
 * Whether anything in the plan may keep the save from the books. What happens while a call is on its way comes after the
 * booking, unless the call was turned away.
 */
export function mayFail({ fault, act, counter, isEqual }) {
  const { drop, status, late, refuse, code, offline } = faults[fault]
  const isTurnedAway = drop || status || late || refuse || offline === 'tap'
  // A token that ran out is renewed, and the save sent again.
  const isResent = code === 401 && !counter
  return Boolean((isTurnedAway && !isResent) || counter === 'before the tap' || isEqual || act === 'reloads')
}

export function tellPlan({ name, fault, act, counter, isEqual, knowsDaysAlone, failingReads }) {
  const parts = [
    ...[name, fault, act],
    counter && `a second counter ${counter}`,
    isEqual && 'an equal one before',
    knowsDaysAlone && 'the service knows days alone',
    failingReads && `readings fail: ${failingReads}`,
  ]
  return parts.filter(Boolean).join(', ')
}
