import { fetchPeople } from '@/api/people'
import { useChoices } from '@/components/form-frame/choices'
import { dayStartSeconds, formatDateFromSeconds, today } from '@/utils/dates'
import { stampSecond } from '@/utils/saves/second'
import { readUserInfo } from '@/utils/session'

/** What a transfer and a stocktake hold beside their goods and warehouses. */
export const newHead = () => ({
  /** YYYY-MM-DD */
  date: today(),
  /** As saved before: the same day keeps its second. */
  savedDate: 0,
  staffId: 0,
  staffName: '',
  remark: '',
})

export type DocumentHead = ReturnType<typeof newHead>

/** Who makes the document is who stands on it, until another is chosen. */
export function presetStaff(head: DocumentHead) {
  const { userId = 0, realName, name } = readUserInfo() ?? {}
  if (head.staffName || userId <= 0) return
  head.staffId = userId
  head.staffName = realName || name || '当前账号'
}

/** Epoch seconds; 0 for a text that is no day. */
export function readBizDate({ date, savedDate }: DocumentHead): number {
  if (savedDate && formatDateFromSeconds(savedDate) === date) return savedDate
  const day = dayStartSeconds(date)
  return day && stampSecond(day)
}

export const useStaff = (tag: string) =>
  useChoices(`${tag} staff`, async () => (await fetchPeople({ enabled: true, withSalesmen: false })).staff)
