import { get, post } from './call'
import type { QuickFunction } from './records'

/** Today's figures; `storeId` 0 is every store. The home tab knows how they are told. */
export const fetchOverview = <Overview>(storeId: number) =>
  get<Overview | null>('/tenant/dashboard/overview', { dateRange: 'today', storeId }, { keepsRows: true })

export const fetchQuickFunctions = () =>
  get<{ list?: QuickFunction[] } | null>('/tenant/dashboard/quick-functions/user')

/** Quiet: the grid is saved on the device by then, whatever becomes of this call. */
export const saveQuickFunctions = (items: QuickFunction[]) =>
  post('/tenant/dashboard/quick-functions/save', { items }, { quiet: true })
