import { isHalfHourCacheStale, readHalfHourCache, writeHalfHourCache } from '@/utils/half-hour-cache'
import { get } from './call'
import type { DocView } from './records'

/** What a document was made from: its `sourceType`, 0 for nothing. */
export const sourceTypes = { order: 1, preorder: 2, quote: 3 }

export interface ViewOptions {
  /** Asks the service though a copy is held: for editors, which must not build on an old record. */
  fresh?: boolean
  /** The copy alone, null without one: something to show until the service answers. */
  held?: boolean
  /** No toast when it fails. */
  quiet?: boolean
}

function readCached<T>(name: string): T | null {
  if (isHalfHourCacheStale(name)) return null
  try {
    return JSON.parse(readHalfHourCache(name) || 'null') as T | null
  } catch {
    return null
  }
}

/** A document by its id, from the half-hour cache while that is good. */
export const cachedView =
  <T>(prefix: string, url: string) =>
  async (
    id: number,
    { fresh = false, held = false, quiet = false }: ViewOptions = {},
  ): Promise<DocView<T> | null> => {
    const name = `${prefix}${id}`
    const copy = fresh ? null : readCached<DocView<T>>(name)
    if (copy || held) return copy
    const reply = await get<DocView<T> | null>(url, { id }, { quiet })
    if (reply) writeHalfHourCache(name, JSON.stringify(reply))
    return reply
  }

/** The record of a view, which some replies hold at the top level and others under `item`. */
export function readDocument<T extends { items?: unknown }>(view: DocView<T> | null): T | null {
  if (!view?.item) return view
  const { item, ...rest } = view
  return { ...rest, ...item, items: item.items ?? rest.items } as unknown as T
}
