export const TWIN = '乙字号'

/**
 * What the second counter does while the call is on its way: something on the record that is edited, or a like one of
 * its own. Gives what tells whether it still stands.
 */
export async function actElsewhere(phone, { kind }, subject, { path, values }) {
  if (kind.elsewhere) return kind.elsewhere(phone, subject)
  const twin = kind.twin?.(values, TWIN) ?? { ...values, remark: TWIN }
  // Two phones never tap in the same second.
  for (const key of ['bizDate', 'returnDate', 'transferDate']) if (twin[key] > 0) twin[key] -= 7
  const { code } = await phone.client.call('POST', path, twin)
  // What both want to take may be there once only.
  return code ? () => true : () => kind.count(phone.books, TWIN, subject) === 1
}

/** Some services forget the second of a document and know its day alone. */
export function forgetSeconds(books) {
  const { days } = books.world
  const tables = ['trades', 'settlements', 'others', 'accountTransfers', 'stockTransfers', 'stocktakes']
  for (const record of tables.flatMap((table) => books[table].all())) {
    record.date = days.parse(days.text(record.date))
  }
  books.touch()
}
