import type { Account } from '../books/accounts'
import type { Books } from '../books/books'
import type { Device, SignIn } from '../books/sign-ins'
import type { World } from '../books/world'
import type { Input } from './input'

/** A call that needs no token; with a good one the account is there all the same. */
export interface OpenCall {
  world: World
  input: Input
  device: Device
  /** Epoch seconds. */
  now: number
  files: UploadedFile[]
  account?: Account
}

/** A call of someone signed in. */
export interface Call extends OpenCall {
  account: Account
  signIn: SignIn
  /** The books of the tenant that the account belongs to. */
  books: Books
}

export interface UploadedFile {
  field: string
  name: string
  bytes: Uint8Array
}

export interface OpenRoute {
  open: (call: OpenCall) => unknown
}

export interface RightRoute {
  right: string
  answer: (call: Call) => unknown
}

/** The calls of one area: "METHOD /path" and the function whose result is the reply's data. */
export type Calls = Record<string, ((call: Call) => unknown) | OpenRoute | RightRoute>

/** A call that is answered without a token. */
export const open = (answer: OpenRoute['open']): OpenRoute => ({ open: answer })

/** A call that a staff account makes only when its role grants the action. */
export const needs = (right: string, answer: RightRoute['answer']): RightRoute => ({ right, answer })

/** A reply that is no envelope: a picture, a page, a file. */
export class RawReply {
  constructor(
    readonly type: string,
    readonly body: Uint8Array | string,
    readonly status = 200,
    readonly headers: Record<string, string> = {},
  ) {}
}
