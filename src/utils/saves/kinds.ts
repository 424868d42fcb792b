/** What the steps done so far have booked: ids by the name of the step. */
export type Booked = Record<string, number>

/**
 * Thrown by `find`: somebody else has changed the record since an edit's form read it. The edit would undo that, and
 * if it was sent before, it may be booked.
 */
export class ChangedSince extends Error {
  constructor(readonly id: number) {
    super('changed since it was read')
  }
}

/** One call of a save. */
export interface SaveStep<Data> {
  /** It is ticked off under this name. */
  name: string
  /** What it books, where that isn't the record itself: "退货单". */
  noun?: string
  path(data: Data): string
  /** What is sent; null when this save needs no such step. */
  body(data: Data, booked: Booked): object | null
  /** Adds what the service alone knows to what is sent, read anew right before every sending. */
  freshen?(body: object): Promise<object>
  /**
   * Looks in the service whether the step is booked, and gives the id, else null. It is asked when nobody
   * answered. A record without a second of its own is recognised by its content: what `isKnown` is another one.
   * `read` is the record as the form of an edit read it: before the edit goes out, too, it is asked whether that
   * still stands.
   */
  find?(data: Data, isKnown: (id: number) => boolean, read: object | null): Promise<number | null>
  /**
   * Where a new record has nothing of its own: the ids of its like that are there before it goes out. It is asked
   * right then, unless the page has handed them over.
   */
  readKnown?(data: Data): Promise<number[]>
  /**
   * Sending it twice does no harm: a second void is refused, an edit overwrites what its form `read`, which `find`
   * has just seen unchanged. It is sent again unasked.
   */
  isRepeatable?(data: Data, read: object | null): boolean
  /** The page doesn't wait for it. A refusal is told with this text and changes nothing. */
  afterwards?: string
  /**
   * For a step `afterwards`: finds out what it lacks, and may ask the user. The page is gone by then, which would
   * have taken the question with it.
   */
  settle?(data: Data): Promise<Data>
  /** Told once the step is booked. */
  success?(data: Data): string
}

/** Everything that is saved is of a kind, known by its name in `api/saves`. */
export interface SaveKind<Data = unknown> {
  name: string
  /** For the user: "客户". */
  noun: string
  /** "保存" unless told otherwise: "作废", "删除". */
  verb?(data: Data): string
  /** Holds a `password` or `code`: those are never written to the device. */
  isSecret?: boolean
  /** Adds what had not arrived when save was tapped. A text refuses the save. */
  complete?(data: Data): Promise<Data | string>
  steps: Array<SaveStep<Data>>
  /** The address of the page that shows the record. */
  pageOf?(booked: Booked): string
}

export type Ending =
  /** `reply`: what the first call was answered; nothing where the answer got lost. */
  | { state: 'saved'; id: number; booked: Booked; reply?: unknown }
  | { state: 'refused'; message: string; step: string; booked: Booked }
  /** Not booked, and the user chose not to send it again. */
  | { state: 'dropped' }
