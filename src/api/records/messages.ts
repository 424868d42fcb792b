/**
 * Unconnected records for messages, tips, help texts and quick functions; none refers to another,
 * and only `sort` may be missing.
 */
export interface Message {
  id: number
  title: string
  content: string
  tag: 'info' | 'success' | 'warning' | 'danger'
  isRead: number
  createdAt: number
}

export interface BusinessTip {
  key: string
  level: string
  title: string
  desc: string
  count: number
}

export interface HelpDocument {
  id: number
  slug: string
  title: string
  summary: string
  categoryName: string
  views: number
}

export interface HelpDetail {
  title: string
  content: string
  author: string
  categoryName: string
  views: number
}

export interface HelpCategory {
  id: number
  title: string
}

export interface QuickFunction {
  name: string
  /**
   * May be a number, so test for truth: `1 === true` is false.
   */
  enabled: boolean | number
  sort?: number
}
