import { deployment } from './deployment'
import { createHttp, loggedAddress } from './http'

export interface ErrorReport {
  release: string
  environment: 'development' | 'production'
  /** Where it went wrong, as the reporting page knows it. */
  extra?: Record<string, unknown>
}

/** Tells the error-reporting service what broke in a page. Without its address nothing is sent; it never fails. */
export async function reportError(error: unknown, report: ErrorReport): Promise<void> {
  const { errorReports } = deployment()
  if (!errorReports) return
  const { message, stack } = error instanceof Error ? error : new Error(String(error))
  const body = { ...report, origin: loggedAddress(location.href), message, stack }
  await createHttp(() => '')
    .post(errorReports, body)
    .catch(() => {})
}
