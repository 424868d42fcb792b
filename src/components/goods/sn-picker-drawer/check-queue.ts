import { computed, ref, type Ref } from 'vue'
import { useLatest } from '@/utils/latest'
import { findRefusal, type KnownSerial } from './serials'

interface CheckQueueOptions {
  /** Read when an answer is there: the host may have changed it meanwhile. */
  line: Readonly<{ snMode: string; goodsId: number; skuId: number; ownSns: readonly string[] }>
  /** What the line holds by now. */
  serials: Readonly<Ref<readonly string[]>>
  /** What other lines of the document hold. */
  excluded: Readonly<Ref<ReadonlySet<string>>>
  /** What the service knows of a serial. */
  ask: (serial: string) => Promise<readonly KnownSerial[]>
  add: (serial: string) => void
}

export interface CheckOutcome {
  added: string[]
  refused: string[]
  /** Why one of them was refused: the first, unless a check failed. */
  problem: string
}

/** Checks one serial after another and adds those that the line can take. */
export function useCheckQueue({ line, serials, excluded, ask, add }: CheckQueueOptions) {
  /** Given faster than they are checked: a scanner that types doesn't wait. The first one is being checked. */
  const waiting = ref<string[]>([])
  const latest = useLatest()

  async function findProblem(serial: string): Promise<string> {
    if (serials.value.includes(serial)) return '该序列号已选择'
    if (excluded.value.has(serial)) return '该序列号已被本单其它商品使用'
    const known = await ask(serial)
    return line.ownSns.includes(serial) ? '' : findRefusal(serial, known, line)
  }

  /**
   * What became of them, and of all that were given before the last was checked. Null when the call before
   * answers for them, or when they were dropped.
   */
  async function check(given: readonly string[]): Promise<CheckOutcome | null> {
    const isRunning = waiting.value.length > 0
    waiting.value.push(...given)
    if (isRunning || !given.length) return null
    const isLatest = latest()
    const outcome: CheckOutcome = { added: [], refused: [], problem: '' }
    for (let [serial] = waiting.value; serial; [serial] = waiting.value) {
      try {
        const problem = await findProblem(serial)
        if (!isLatest()) return null
        outcome.problem ||= problem
        if (problem) outcome.refused.push(serial)
        else {
          outcome.added.push(serial)
          add(serial)
        }
        waiting.value.shift()
      } catch (error) {
        if (!isLatest()) return null
        console.warn('[sn-picker check]', error)
        outcome.problem = '序列号校验失败'
        outcome.refused.push(...waiting.value.splice(0))
      }
    }
    return outcome
  }

  return {
    /** How many are still to be checked. */
    left: computed(() => waiting.value.length),
    check,
    /** They were for one line alone: an answer on its way adds nothing to the next. */
    drop() {
      latest.drop()
      waiting.value = []
    },
  }
}
