/*
 * Prepares messages for the list: toMessageRow keeps the record and adds a time text, a tag text
 * and a tone. The tone comes first, since the tag text is looked up by it.
 */
import type { Message } from '@/api/records'
import { two } from '@/utils/dates'

export interface MessageRow extends Message {
  timeText: string
  tagText: string
  /** Names the style of the tag. */
  tone: Tone
}

export type Tone = 'info' | 'success' | 'warning' | 'danger' | 'plain'

const tagTexts: Record<Exclude<Tone, 'plain'>, string> = {
  info: '信息',
  success: '成功',
  warning: '警告',
  danger: '紧急',
}

/**
 * Only own keys of tagTexts pass, which is what makes the cast to Tone hold; null, empty and
 * inherited names become "plain".
 */
export const toneOf = (name: string | null | undefined): Tone =>
  name && Object.hasOwn(tagTexts, name) ? (name as Tone) : 'plain'

export function toMessageRow(message: Message): MessageRow {
  const tone = toneOf(message.tag)
  return {
    ...message,
    timeText: formatMessageTime(message.createdAt),
    tagText: tone === 'plain' ? '' : tagTexts[tone],
    tone,
  }
}

/** With the time of day in this year, the date alone in earlier ones. */
export function formatMessageTime(seconds: number | null | undefined): string {
  // 0 counts as no time and gives an empty text.
  if (!seconds) return ''
  const date = new Date(seconds * 1000)
  const day = `${two(date.getMonth() + 1)}-${two(date.getDate())}`
  // Both years are local ones.
  return date.getFullYear() === new Date().getFullYear()
    ? `${day} ${two(date.getHours())}:${two(date.getMinutes())}`
    : `${date.getFullYear()}-${day}`
}
