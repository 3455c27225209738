import { account } from './account/area'
import type { Area } from './core/service'
import { time } from './time/area'

/** Every area of the service; each registers its own routes. */
export const areas: Area[] = [time, account]
