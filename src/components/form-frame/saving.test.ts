import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSaving } from './saving'

const { pages, showToast } = vi.hoisted(() => ({ pages: { own: {}, top: {} }, showToast: vi.fn() }))
vi.mock('@/components/save-notice/road', () => ({}))
vi.mock('@/platform/feedback', () => ({ showToast }))
vi.mock('@/platform/pages', () => ({
  usePage: () => pages.own,
  topPage: () => pages.top,
  closePage: vi.fn(),
}))
vi.mock('@/utils/saves/saves', () => ({ beginSave: vi.fn(), takeRestored: () => null }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('tells of a save whose page was left just before the next one could tell it', () => {
  const next = vi.fn()
  pages.top = pages.own
  useSaving('test').leave('', next, 0)
  pages.top = {}
  vi.runAllTimers()
  expect(next).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('已保存', { icon: 'success' })
})
