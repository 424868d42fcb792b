/** A call that is turned down; nothing has been changed. The client shows the message. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 1,
  ) {
    super(message)
  }
}

export const TOKEN_EXPIRED = 401
export const SIGN_IN_ENDED = 10010
export const SHARE_CLOSED = 10011

/** The record that an id names, or the refusal of a call that names none. */
export function known<T>(record: T | undefined | null, message = '数据不存在'): T {
  if (record === undefined || record === null) throw new Refusal(message)
  return record
}

export function refuseIf(condition: boolean, message: string) {
  if (condition) throw new Refusal(message)
}
