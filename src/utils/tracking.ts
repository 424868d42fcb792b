import type { Flag } from '@/api/records'

export interface Tracking {
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
}

/** Their quantity comes from serials or batches. */
export const isTrackedGoods = ({ enableSerial, enableBatch, enableShelfLife }: Tracking): boolean =>
  enableSerial === 1 || enableBatch === 1 || enableShelfLife === 1
