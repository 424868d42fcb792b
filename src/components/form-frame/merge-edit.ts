/**
 * An edit replaces the whole record. What was not touched in the form goes back as others have left it since it was
 * read.
 */
export function mergeEdit<Form extends object>(typed: Form, read: Form, now: Form): Form {
  const isSame = (key: keyof Form) => JSON.stringify(typed[key]) === JSON.stringify(read[key])
  const untouched = Object.entries(now).filter(([key]) => isSame(key as keyof Form))
  return { ...typed, ...Object.fromEntries(untouched) }
}
