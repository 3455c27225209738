/*
 * Appends each posted report to a stored list, stamped with the service's own time, and drops the
 * oldest beyond the limit.
 */
import type { Area } from '../core/service'

const table = 'error-reports'
const limit = 500

declare module '../core/control' {
  interface AreaControls {
    errorReports: Record<string, unknown>[]
  }
}

/** Keeps what the application and its pages report as broken, newest last. */
export const errorReports: Area = {
  name: table,
  register({ app, store, control, now }) {
    const reports = store.table<Record<string, unknown>[]>(table, () => [])
    control.areas.errorReports = reports
    app.post('/error-reports', async request => {
      reports.push({ ...(request.body as object), received: new Date(now()).toISOString() })
      // With 501 reports this removes one from the front; with 3 the count is -497, which removes
      // none.
      reports.splice(0, reports.length - limit)
      store.changed(table)
      return {}
    })
  },
}
