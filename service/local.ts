import { machineTime } from './frame/days'
import type { ServiceOptions } from './index'

/** How the service runs on somebody's own machine. */
export const localOptions: ServiceOptions = { zone: machineTime, goods: Number(process.env.GOODS) || 0 }
