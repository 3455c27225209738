/*
 * Tells clients the service's clock in whole seconds, rounded down from milliseconds.
 */
import { ok } from '../core/replies'
import type { Area } from '../core/service'

export const time: Area = {
  name: 'time',
  register({ app, now }) {
    app.get('/student/student/get_unix', async () => ok({ timestamp: Math.floor(now() / 1000) }))
  },
}
