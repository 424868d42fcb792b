import { OBJECT_STORAGE_BASE_URL, SERVICE_BASE_URL } from '@/config'

/** The address from which a stored picture path loads; empty for none. */
export function resolveMediaUrl(path: string | null | undefined): string {
  const text = path?.trim() ?? ''
  if (!text || text.startsWith('data:') || text.includes('://')) return text
  if (text.startsWith('/static')) return OBJECT_STORAGE_BASE_URL + text
  return `${SERVICE_BASE_URL}${text.startsWith('/') ? '' : '/'}${text}`
}

/** The first of several pictures joined by ",". */
export const resolveFirstMediaUrl = (paths: string | null | undefined): string =>
  resolveMediaUrl(paths?.trim().split(',')[0])

export const resolveMediaUrls = (paths: readonly string[]): string[] =>
  paths.map((path) => resolveMediaUrl(path))
