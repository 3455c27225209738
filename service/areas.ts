import { account } from './account/area'
import type { Area } from './core/service'
import { logStore } from './log-store/area'
import { time } from './time/area'

/** Every area of the service; each registers its own routes. */
export const areas: Area[] = [
  // One a line, by name.
  account,
  logStore,
  time,
]
