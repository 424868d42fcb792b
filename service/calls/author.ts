import type { Call } from '../frame/call'
import type { Author } from '../trade/save'

/** Who makes the call, and when. */
export const authorOf = ({ account, now }: Call): Author => ({ id: account.id, now })
