type Handler = (value: unknown) => void

const handlers = new Map<string, Set<Handler>>()

/** The application's event channel. Answers with the way to unsubscribe. */
export function onAppEvent(name: string, handler: Handler): () => void {
  const set = handlers.get(name) ?? new Set()
  handlers.set(name, set)
  set.add(handler)
  return () => void set.delete(handler)
}

export function onceAppEvent(name: string, handler: Handler): () => void {
  const off = onAppEvent(name, (value) => {
    off()
    handler(value)
  })
  return off
}

export function emitAppEvent(name: string, value?: unknown) {
  for (const handler of [...(handlers.get(name) ?? [])]) handler(value)
}
