import type { SaveStep } from '@/utils/saves/saves'
import { holdsAll, judgeEdit, toDay } from './recognise'

/** The second of the tap stands in one of these, for a picked day too: same second, same save. */
interface Dated {
  bizDate?: number
  returnDate?: number
  transferDate?: number
}
const secondOf = ({ bizDate, returnDate, transferDate }: Dated) => bizDate ?? returnDate ?? transferDate

/** What is sent: with an id it is an edit. */
type Body = Dated & { id?: number }
/** Of a list. Some tell no dates. */
type Row = Dated & { id: number }

interface Recorded<Sent> {
  /** The record as it is now, past all caches. */
  view(id: number): Promise<object | null>
  /** What an edit replaces, by the same names for what was sent and for the view. */
  factsOf(record: object): object
  /** Among these a new one is looked for. */
  findRows(sent: Sent, isKnown: (id: number) => boolean): Promise<Row[]>
  /** Its like that is there before a new one goes out, where nothing else tells them apart. */
  readKnown?(sent: Sent): Promise<Row[]>
  /** What tells a new one from all others, where that isn't everything that was sent. */
  keyOf?(sent: Sent): object
}

/** Adds a record, or replaces the one with that id. */
export const recordStep = <Data, Sent extends Body>(
  name: string,
  path: string,
  bodyOf: (data: Data) => Sent | null,
  { view, factsOf, findRows, readKnown, keyOf = factsOf }: Recorded<Sent>,
): SaveStep<Data> => {
  const viewFacts = async (id: number) => {
    const now = await view(id)
    return now && factsOf(now)
  }
  return {
    name,
    path: (data) => `${path}/${bodyOf(data)?.id ? 'edit' : 'add'}`,
    body: bodyOf,
    ...(readKnown && {
      async readKnown(data) {
        const sent = bodyOf(data)
        return sent && !sent.id ? (await readKnown(sent)).map(({ id }) => id) : []
      },
    }),
    isRepeatable: (data, read) => !!bodyOf(data)?.id && read !== null,
    async find(data, isKnown, read) {
      const sent = bodyOf(data)
      if (!sent) return null
      if (sent.id) return judgeEdit(sent.id, factsOf(sent), read && factsOf(read), await viewFacts(sent.id))
      // Known ones count out even with a second: a clock that was set back gives it twice.
      const rows = (await findRows(sent, isKnown)).filter(({ id }) => !isKnown(id))
      const second = secondOf(sent)
      const day = second && toDay(second)
      const timed = second === day ? [] : rows.filter((row) => secondOf(row) === second)
      // Only a second device of the same user could make two in one second.
      if (timed.length === 1) return timed[0]!.id
      // The service may keep the day alone: then the content decides.
      const likely = timed.length ? timed : rows.filter((row) => !day || secondOf(row) === day)
      for (const { id } of likely) if (holdsAll(await viewFacts(id), keyOf(sent))) return id
      return null
    },
  }
}
