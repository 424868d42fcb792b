import { cents, tidy } from './numbers'

export type Values = Record<string, unknown>

const isRecord = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What a call brought along. A query holds texts where a JSON body holds numbers: both read the same. */
export class Input {
  readonly values: Values

  constructor(values: unknown) {
    this.values = isRecord(values) ? values : {}
  }

  /** Whether the key was sent with a value; an empty text counts as one. */
  has(key: string) {
    const value = Object.hasOwn(this.values, key) ? this.values[key] : undefined
    return value !== undefined && value !== null
  }

  text(key: string, fallback = ''): string {
    if (!this.has(key)) return fallback
    const value = this.values[key]
    return typeof value === 'object' ? fallback : String(value)
  }

  number(key: string, fallback = 0): number {
    const value = this.has(key) ? this.values[key] : undefined
    if (value === undefined || value === '' || typeof value === 'object') return fallback
    const number = Number(value)
    return Number.isFinite(number) ? number : fallback
  }

  money(key: string, fallback = 0) {
    return cents(this.number(key, fallback))
  }

  quantity(key: string, fallback = 0) {
    return tidy(this.number(key, fallback))
  }

  /** An id, a code or a time: a whole number, 0 for none. */
  whole(key: string, fallback = 0) {
    return Math.trunc(this.number(key, fallback))
  }

  flag(key: string, fallback = 0): number {
    if (!this.has(key)) return fallback
    const value = this.values[key]
    return value === true || value === 'true' || Number(value) === 1 ? 1 : 0
  }

  on(key: string) {
    return this.flag(key) === 1
  }

  private array(key: string): unknown[] {
    const value = this.has(key) ? this.values[key] : []
    if (Array.isArray(value)) return value
    return String(value).split(',').filter(Boolean)
  }

  /** A list of ids, sent as a list, as `key[]` pairs or as one text joined by commas. */
  ids(key: string): number[] {
    return this.array(key).map(Number).filter(Number.isFinite)
  }

  texts(key: string): string[] {
    return this.array(key)
      .filter((value) => typeof value !== 'object')
      .map(String)
  }

  records(key: string): Input[] {
    const value = this.has(key) ? this.values[key] : []
    return Array.isArray(value) ? value.filter(isRecord).map((item) => new Input(item)) : []
  }

  record(key: string): Input {
    return new Input(this.has(key) ? this.values[key] : {})
  }
}
