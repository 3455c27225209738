import { refusal } from '../core/replies'
import type { Area } from '../core/service'

const table = 'logs'
/** Enough to look back over the last days of one machine. */
const limit = 5_000

export interface StoredLog extends Record<string, string> {
  __source__: string
}

declare module '../core/control' {
  interface AreaControls {
    /** The records that have arrived, oldest first. */
    logStore: StoredLog[]
  }
}

interface Batch {
  __topic__: string
  __source__: string
  __logs__: Record<string, string>[]
}

/** Keeps the records of every client, newest last. It asks for no login: trackers send before anybody signs in. */
export const logStore: Area = {
  name: 'log-store',
  register({ app, store, control }) {
    const logs = store.table<StoredLog[]>(table, () => [])
    control.areas.logStore = logs
    app.post('/log-store/track', async request => {
      const { __source__, __logs__ } = (request.body ?? {}) as Partial<Batch>
      if (!__source__ || !Array.isArray(__logs__)) throw refusal(400, '日志格式有误')
      logs.push(...__logs__.map(log => ({ ...log, __source__ })))
      logs.splice(0, logs.length - limit)
      store.changed(table)
      return {}
    })
  },
}
