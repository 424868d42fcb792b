import { computed, reactive, ref, watch } from 'vue'
import { fetchPayments, type PayableType } from '@/api/payments'
import { fetchPeople } from '@/api/people'
import { documentPayment } from '@/api/saves/document-payment'
import { fetchSystemSetting } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import { useSaving, type Hold } from '@/components/form-frame/saving'
import { showToast } from '@/platform/feedback'
import { dropTap } from '@/platform/taps'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { usePaymentAccount } from './payment-account'
import { usePaymentRecords } from './payment-records'
import { usePaymentReturned } from './payment-returned'
import { isOpenAmount, type ShownDocument } from './shown'

/** What tells collecting, refunding and paying apart. */
export interface PaymentTerms<T = unknown> {
  of: PayableType
  title: string
  /** Names what is booked now, and what is open. */
  amount: string
  open: string
  confirm: string
  done: string
  hasDiscount?: boolean
  hasSalesman?: boolean
  /** Money must move: letting it all off is no payment. */
  needsAmount?: boolean
  /** Told where cash without an account won't do. */
  noAccount?: string
  /** What is still to be refunded for goods that came back. */
  fetchReturned?(record: T): Promise<number>
  nothing: string
  tooMuch: string
  records: { title: string; total: string; paid: string }
}

/** The document that it is booked on. */
interface PayableDocument<T> {
  id: number
  readonly record: T | null
  readonly shown: ShownDocument | null
  load(done?: string): Promise<void>
  readAnew(): Promise<unknown>
}

/** Why this can't be booked; empty when it can. */
export function checkPayment(
  { amount, discount, accountId }: { amount: number; discount: number; accountId: number },
  debt: number,
  terms: Pick<PaymentTerms, 'needsAmount' | 'noAccount' | 'nothing' | 'tooMuch'>,
): string {
  const sum = roundToCents(amount + discount)
  if ((terms.needsAmount ? amount : sum) <= 0) return terms.nothing
  if (amount < 0 || discount < 0) return '金额不能小于 0'
  if (terms.noAccount && accountId <= 0) return terms.noAccount
  return sum > debt + 0.001 ? terms.tooMuch : ''
}

/** Books money on the document that a page shows, and lists what was booked. */
export function usePayment<T>(terms: PaymentTerms<T>, document: PayableDocument<T>) {
  const money = computed(() => document.shown?.money)
  const debt = computed(() => money.value?.debt ?? 0)
  const canPay = computed(() => isOpenAmount(debt.value))

  const records = usePaymentRecords(terms.of, document.id, (paid) => {
    if (money.value && Math.abs(paid - money.value.paid) > 0.005) void document.readAnew()
  })
  const account = usePaymentAccount(terms.of, () => money.value)
  const people = useChoices(`${terms.of} salesmen`, async () => {
    const withSalesmen = (await fetchSystemSetting().catch(() => null))?.enableStaffCustomerLink === 1
    return (await fetchPeople({ enabled: true, withSalesmen })).sellers
  })
  const isOpen = ref(false)
  const form = reactive({ amount: 0, discount: 0, remark: '', salesmanId: 0, salesmanName: '' })
  const takeDraft = () => ({ form: { ...form }, accountId: account.id })
  const { isSaving, restored, save } = useSaving<ReturnType<typeof takeDraft>>(`${terms.of} payment`)
  let draft = restored?.draft

  const opened = () => isOpen.value && document.record
  const fetched = usePaymentReturned(terms.of, opened, isSaving, terms.fetchReturned)
  const returned = computed(() => Math.min(debt.value, fetched.value))

  // With every reading of the document. What the sheet needs is there before it is opened.
  watch(
    () => document.record,
    () => {
      void records.load()
      if (!canPay.value) return
      if (!draft) return void account.load()
      open()
      Object.assign(form, draft.form)
      setAmount(form.amount)
      account.choose(draft.accountId || null)
      draft = undefined
    },
  )

  const rest = computed(() => Math.max(0, roundToCents(debt.value - form.amount - form.discount)))

  function open() {
    if (!canPay.value) return showToast('本单已结清')
    const { salesmanId = 0, salesmanName = '' } = money.value ?? {}
    Object.assign(form, { amount: debt.value, discount: 0, remark: '', salesmanId })
    form.salesmanName = salesmanId > 0 ? salesmanName : ''
    typed = null
    account.choose(null)
    isOpen.value = true
    void account.load()
  }
  // Others may have booked since: an amount that nobody typed follows the debt.
  watch(debt, (now, before) => {
    if (isOpen.value && form.amount === before && !form.discount) form.amount = now
  })

  /** Less than all of the rest, meant so beside that discount: it comes back with it. */
  let typed: { amount: number; discount: number } | null = null
  const restBeside = (discount: number) => Math.max(0, roundToCents(debt.value - discount))

  function setAmount(amount: number) {
    const { discount } = form
    form.amount = amount
    typed = amount === restBeside(discount) ? null : { amount, discount }
  }

  function setDiscount(discount: number) {
    form.discount = discount
    form.amount = typed?.discount === discount ? typed.amount : restBeside(discount)
  }

  const tell = (text: string) => (showToast(text), null)

  /** Others may have voided the document, or booked all of it: there is nothing to pay any more. */
  function isSettled() {
    if (canPay.value) return false
    isOpen.value = false
    showToast(document.shown?.isVoid ? '单据已作废' : '本单已结清')
    return true
  }

  async function take(hold: Hold) {
    if (isSettled()) return null
    const { amount, discount, remark, salesmanId } = form
    const early = checkPayment({ amount, discount, accountId: 1 }, debt.value, terms)
    if (early) return tell(early)
    const name = `${document.shown?.name ?? ''} ${formatMoneyText(amount)}`
    hold(name, takeDraft())
    // An account that is still on its way is none.
    await account.source.load()
    if (account.source.hasFailed) return tell('账户加载失败，请重试')
    const money = { amount, discount, accountId: account.id }
    // Others may have booked since the sheet was opened.
    const booked = await fetchPayments(terms.of, document.id)
    if (!(await document.readAnew()) || isSettled()) return null
    const late = checkPayment(money, debt.value, terms)
    if (late) {
      // What is left stands there now: the second tap of two would book it unread.
      dropTap()
      return tell(late)
    }
    return {
      data: {
        ...{ of: terms.of, id: document.id, ...money, accountName: account.name, remark },
        ...(terms.hasSalesman ? { salesmanId } : {}),
        known: booked?.list.map(({ no }) => no) ?? [],
      },
      name,
      draft: takeDraft(),
    }
  }

  async function confirm() {
    const saved = await save(documentPayment, (hold) =>
      take(hold).catch((error: unknown) => {
        // The request layer has told it.
        console.warn(`[${terms.of} payment]`, error)
        return null
      }),
    )
    if (!saved) return
    isOpen.value = false
    showToast(terms.done, { icon: 'success' })
    await document.load(terms.done)
    isSaving.value = false
  }

  return reactive({
    ...{ terms, money, debt, returned, canPay, records, account, people },
    ...{ isOpen, form, rest, isBusy: isSaving, open, setAmount, setDiscount, confirm },
  })
}

export type DocumentPaymentForm = ReturnType<typeof usePayment>
