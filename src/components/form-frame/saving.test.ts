import { beforeEach, expect, it, vi } from 'vitest'
import { goBack, openUrl, relaunch, setUpPages, topPage, type Page } from '@/platform/pages'
import { useSaving } from './saving'

const { own, showToast } = vi.hoisted(() => ({ own: { page: {} as unknown }, showToast: vi.fn() }))
vi.mock('@/components/save-notice/road', () => ({}))
vi.mock('@/platform/feedback', () => ({ showToast }))
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  usePage: () => own.page as Page,
}))
vi.mock('@/utils/saves/saves', () => ({
  beginSave: vi.fn(),
  holdTyped: vi.fn(),
  takeRestored: () => null,
}))

const soon = () => new Promise((resolve) => setTimeout(resolve, 5))

beforeEach(async () => {
  showToast.mockClear()
  const loadComponent = () => Promise.resolve({})
  setUpPages({
    findSettings: (route) => ({ route }),
    loadComponent,
    onFailure: vi.fn(),
    onTopChange: vi.fn(),
  })
  await relaunch('list')
  await openUrl('form')
  own.page = topPage()
})

it('tells of a save whose page was left just before the next one could tell it', async () => {
  const next = vi.fn()
  useSaving('test').leave('', next, 0)
  await goBack()
  await soon()
  expect(next).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('已保存', { icon: 'success' })
})

it('leaves a form that was covered in that moment once it is back on top', async () => {
  const next = vi.fn()
  useSaving('test').leave('', next, 0)
  await openUrl('detail')
  await soon()
  expect(next).not.toHaveBeenCalled()
  await goBack()
  await soon()
  expect(next).toHaveBeenCalledOnce()
  expect(showToast).not.toHaveBeenCalled()
})
