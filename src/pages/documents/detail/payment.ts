import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { fetchAccounts, presetAccount, withAccount, type AccountChoice } from '@/api/accounts'
import { fetchPayments, type PayableType, type Payments } from '@/api/payments'
import { fetchPeople } from '@/api/people'
import { documentPayment } from '@/api/saves/document-payment'
import { fetchSystemSetting, fetchUserPreference } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import { useSaving } from '@/components/form-frame/saving'
import { showToast } from '@/platform/feedback'
import { useLatest } from '@/utils/latest'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { isOpenAmount, type OpenMoney, type ShownDocument } from './shown'

/** What tells collecting, refunding and paying apart. */
export interface PaymentTerms {
  of: PayableType
  title: string
  amount: string
  open: string
  confirm: string
  done: string
  hasDiscount?: boolean
  hasSalesman?: boolean
  /** Money must move: letting it all off is no payment. */
  needsAmount?: boolean
  /** Asked for where cash without an account won't do. */
  noAccount?: string
  nothing: string
  tooMuch: string
  records: { title: string; total: string; paid: string }
}

export interface PaymentForm {
  amount: number
  discount: number
  remark: string
  accountId: number
  salesmanId: number
  salesmanName: string
}

/** Why this can't be booked; empty when it can. */
export function checkPayment(
  { amount, discount, accountId }: Pick<PaymentForm, 'amount' | 'discount' | 'accountId'>,
  debt: number,
  terms: Pick<PaymentTerms, 'needsAmount' | 'noAccount' | 'nothing' | 'tooMuch'>,
): string {
  const sum = roundToCents(amount + discount)
  if (amount < 0 || discount < 0) return '金额不能小于 0'
  if ((terms.needsAmount ? amount : sum) <= 0) return terms.nothing
  if (terms.noAccount && accountId <= 0) return terms.noAccount
  return sum > debt + 0.001 ? terms.tooMuch : ''
}

/** Stands in where a store has no accounts at all. */
const cash = (storeText: string): AccountChoice => ({ id: 0, name: '现金', storeText, balance: 0 })

/** Books money on the document that a page shows, and lists what was booked. */
export function usePayment(
  terms: PaymentTerms,
  document: {
    id: number
    readonly shown: ShownDocument | null
    load(): Promise<void>
    readAnew(): Promise<unknown>
  },
) {
  const money = computed((): OpenMoney | undefined => document.shown?.money)
  const debt = computed(() => money.value?.debt ?? 0)
  const canPay = computed(() => isOpenAmount(debt.value))

  const records = shallowRef<Payments | null>(null)
  const recordsState = ref<'loading' | 'ready' | 'failed'>('loading')
  const latest = useLatest()
  /** Always from the service: what a copy of the document says of its debt may be old. */
  async function loadRecords() {
    const isLatest = latest()
    try {
      const reply = await fetchPayments(terms.of, document.id)
      if (!isLatest()) return
      records.value = reply
      recordsState.value = 'ready'
      if (reply && money.value && Math.abs(reply.paid - money.value.paid) > 0.005) void document.readAnew()
    } catch (error) {
      if (!isLatest()) return
      recordsState.value = 'failed'
      console.warn(`[${terms.of} payments]`, error)
    }
  }
  watch(
    () => document.shown?.money && [document.shown.money.paid, document.shown.money.debt].join(),
    (sums) => sums !== undefined && void loadRecords(),
  )

  const loaded = useChoices(`${terms.of} accounts`, async () => {
    const { storeId = 0, storeName = '' } = money.value ?? {}
    const accounts = await fetchAccounts(storeId)
    return accounts.length ? accounts : [cash(storeName)]
  })
  const preferred = ref(0)
  const accounts = computed(() => {
    const { accountId = 0, accountName = '' } = money.value ?? {}
    return loaded.list.length ? withAccount(loaded.list, accountId, accountName) : []
  })
  const people = useChoices(`${terms.of} salesmen`, async () => {
    const withSalesmen = Number((await fetchSystemSetting().catch(() => null))?.enableStaffCustomerLink) === 1
    return (await fetchPeople({ enabled: true, withSalesmen })).sellers
  })

  const isOpen = ref(false)
  const form = reactive<PaymentForm>({
    ...{ amount: 0, discount: 0, remark: '', accountId: 0, salesmanId: 0, salesmanName: '' },
  })
  /** A chosen account stays chosen, also while the user looks into another program. */
  const hasChosen = ref(false)
  const rest = computed(() => Math.max(0, roundToCents(debt.value - form.amount - form.discount)))

  function preset() {
    if (hasChosen.value) return
    const { accountId = 0 } = money.value ?? {}
    form.accountId = accountId || (presetAccount(accounts.value, preferred.value)?.id ?? 0)
  }
  watch([accounts, preferred], preset)

  async function loadPreference() {
    const preference = await fetchUserPreference().catch(() => null)
    const isOn = Number(preference?.enableDefaultReceiptAccount) === 1
    preferred.value = isOn ? (preference?.defaultReceiptAccountId ?? 0) : 0
  }

  function open() {
    if (!canPay.value) return showToast('本单已结清')
    const { salesmanId = 0, salesmanName = '' } = money.value ?? {}
    Object.assign(form, { amount: debt.value, discount: 0, remark: '', salesmanId })
    form.salesmanName = salesmanId > 0 ? salesmanName : ''
    hasChosen.value = false
    preset()
    isOpen.value = true
    void loaded.load()
    void loadPreference()
    if (terms.hasSalesman) void people.load()
  }
  // Others may have collected since: an amount that nobody typed follows the debt.
  watch(debt, (now, before) => {
    if (isOpen.value && form.amount === before && !form.discount) form.amount = now
  })

  function chooseAccount(id: number) {
    form.accountId = id
    hasChosen.value = true
  }
  function setDiscount(discount: number) {
    form.discount = discount
    form.amount = Math.max(0, roundToCents(debt.value - discount))
  }

  const { isSaving, save } = useSaving(`${terms.of} payment`)

  async function take() {
    const refusal = checkPayment(form, debt.value, { ...terms, noAccount: undefined })
    if (refusal) return tell(refusal)
    // An account that is still on its way is none.
    await loaded.load()
    if (loaded.hasFailed) return tell('账户加载失败，请重试')
    const sent = { ...form }
    // Others may have booked since the sheet was opened.
    const booked = await fetchPayments(terms.of, document.id)
    if (!(await document.readAnew())) return null
    const late = checkPayment(sent, debt.value, terms)
    if (late) return tell(late)
    const { amount, discount, accountId, salesmanId, remark } = sent
    return {
      data: {
        ...{ of: terms.of, id: document.id, amount, discount, accountId, remark },
        ...(terms.hasSalesman ? { salesmanId } : {}),
        known: booked?.list.map(({ no }) => no) ?? [],
      },
      name: `${document.shown?.name ?? ''} ${formatMoneyText(amount)}`,
    }
  }
  const tell = (text: string) => (showToast(text), null)

  async function confirm() {
    const saved = await save(documentPayment, () =>
      take().catch((error: unknown) => {
        console.warn(`[${terms.of} payment]`, error)
        return null
      }),
    )
    if (!saved) return
    isOpen.value = false
    showToast(terms.done, { icon: 'success' })
    await document.load()
    isSaving.value = false
  }

  const isListOpen = ref(false)
  function openRecords() {
    isListOpen.value = true
    void loadRecords()
  }

  return reactive({
    ...{ terms, money, debt, canPay, form, rest, accounts, loaded, people, isOpen, isBusy: isSaving },
    ...{ records, recordsState, isListOpen, openRecords, loadRecords },
    ...{ open, chooseAccount, setDiscount, confirm },
  })
}

export type DocumentPaymentForm = ReturnType<typeof usePayment>
