import { hasLine } from '@/platform/line'
import type { Route } from '@/routes'
import { pageUrl } from '@/utils/navigation'
import { ServiceError } from '@/utils/request'
import type { SaveKind } from '@/utils/saves/saves'
import type { Extra } from '../call'
import { fetchPaymentList, fetchPaymentView, fetchReceiptList, fetchReceiptView } from '../funds'
import { readWhatIsLeft, type ChosenBills } from '../open-bills'
import type { MoneyDocQuery, PagedList, PaymentBody, ReceiptBody } from '../records'
import { factsOfDocument, fetchOwnOfDay } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

interface Settlement {
  id: number
  bizDate: number
  amount: number
  isVoid: number
}
interface SettlementCalls {
  /** Of its kinds of save, its path and its pages. */
  name: 'receipt' | 'payment'
  noun: string
  list(query: MoneyDocQuery, extra: Extra): Promise<PagedList<Settlement> | null>
  view(id: number, extra: Extra): Promise<Settlement | null>
}

const QUIET = { quiet: true }
const pathOf = ({ name }: SettlementCalls) => `/tenant/funds/income/${name}`

const pageOf = ({ name }: SettlementCalls, id = 0) => {
  const route: Route = `pages/funds/${name}-detail`
  return pageUrl(route, { id })
}

/** What is sent, and the bills that it settles. */
type Settling = (ReceiptBody | PaymentBody) & {
  chosen?: ChosenBills
  /** When they were found open. */
  readAt?: number
}
const FRESH_FOR = 5000
const NOT_OPEN = '有单据已在别处结算或作废，请核对后再提交'

/** What another counter has collected since the bills were chosen isn't collected again. */
async function areOpen(chosen: ChosenBills): Promise<boolean> {
  const left = await readWhatIsLeft(chosen)
  return left.length === chosen.bills.length && left.every((bill, at) => bill === chosen.bills[at])
}

/** The party follows from the bills; what they stood at moves with every payment. */
const ASIDE =
  /^((customer|supplier)(Id|Type)|sourceNo|debt|(sale|purchase)(OrderId|Id|OrderNo|No|BizDate|Date|Amount|Paid|Debt))$/

/** Adds one, or replaces the one with that id: both go the same way. Its `bizDate` comes from `stampSecond`. */
const saveOf = (calls: SettlementCalls): SaveKind<Settling> => ({
  name: calls.name,
  noun: calls.noun,
  async complete(data) {
    // Without a line a new one waits for it, and is checked then.
    if (!data.chosen || (!data.id && !hasLine.value)) return data
    return (await areOpen(data.chosen)) ? { ...data, readAt: Date.now() } : NOT_OPEN
  },
  steps: [
    {
      ...recordStep<Settling, Settling>(calls.name, '', (data) => data, {
        view: (id) => calls.view(id, QUIET),
        factsOf: ({ chosen: _, readAt: __, ...document }: Partial<Settling>) =>
          factsOfDocument(document, ASIDE),
        async findRows({ bizDate, amount }) {
          const rows = await fetchOwnOfDay((query: MoneyDocQuery) => calls.list(query, QUIET), bizDate)
          return rows.filter((row) => Math.abs(row.amount - amount) < 0.005)
        },
      }),
      path: () => `${pathOf(calls)}/add`,
      async freshen(body) {
        const { chosen, readAt = 0, ...sent } = body as Settling
        // Sent again much later. An edit may have got through, and has changed what is open itself.
        const isOld = chosen && !sent.id && hasLine.value && Date.now() - readAt > FRESH_FOR
        if (isOld && !(await areOpen(chosen))) throw new ServiceError(NOT_OPEN, 1)
        return sent
      },
    },
  ],
  pageOf: (booked) => pageOf(calls, booked[calls.name]),
})

const voidOf = (calls: SettlementCalls): SaveKind<{ id: number }> => ({
  name: `${calls.name}-void`,
  noun: calls.noun,
  verb: () => '作废',
  steps: [actionStep('void', pathOf(calls), async ({ id }) => (await calls.view(id, QUIET))?.isVoid === 1)],
  pageOf: (booked) => pageOf(calls, booked.void),
})

const receipt: SettlementCalls = {
  name: 'receipt',
  noun: '收款单',
  list: fetchReceiptList,
  view: fetchReceiptView,
}
const payment: SettlementCalls = {
  name: 'payment',
  noun: '付款单',
  list: fetchPaymentList,
  view: fetchPaymentView,
}

export const receiptSave = saveOf(receipt)
export const receiptVoid = voidOf(receipt)
export const paymentSave = saveOf(payment)
export const paymentVoid = voidOf(payment)
