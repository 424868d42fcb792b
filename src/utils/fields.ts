import { parseNumber, toText } from './numbers'

// Services of different age name the same things differently, and send figures as texts.

export type Fields = Record<string, unknown>

/** The first of these fields that says something. */
export function pickText(from: Fields, keys: readonly string[], fallback = ''): string {
  return keys.map((key) => toText(from[key])).find((text) => text.trim()) ?? fallback
}

/** A figure may come with its thousands commas and a unit: "1,500箱". */
export const readFigure = (value: unknown): number => parseNumber(toText(value).replaceAll(',', ''))

/** The first of these fields that holds a number other than 0. */
export const pickNumber = (from: Fields, keys: readonly string[]): number =>
  keys.map((key) => readFigure(from[key])).find((value) => value !== 0) ?? 0

/** A whole number above 0, else 0. */
export function readId(value: unknown): number {
  const text = toText(value).trim()
  return /^\d+$/.test(text) ? Number(text) : 0
}
