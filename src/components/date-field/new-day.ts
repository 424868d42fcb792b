import { onPageShow, usePage } from '@/platform/pages'
import { today } from '@/utils/dates'
import { readId } from '@/utils/fields'

/**
 * A new document that was left open overnight is one of the new day, unless another day was chosen. The date is renewed
 * with every show; the save calls what comes back, as the page may have stayed in sight.
 */
export function useNewDay(document: { date: string }) {
  const isNew = !readId(usePage().query.id)
  let day = today()
  function renewDay() {
    if (isNew && document.date === day) document.date = day = today()
  }
  onPageShow(renewDay)
  return renewDay
}
