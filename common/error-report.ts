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
  const body = { ...report, origin: loggedAddress(location.href), ...described(error) }
  await createHttp(() => '')
    .post(errorReports, body)
    .catch(() => {})
}

interface Described {
  message: string
  stack?: string
  /** What has led to it. */
  cause?: Described
}

/** An error of another frame is none of this page's class. */
function described(error: unknown): Described {
  const { message = String(error), stack, cause } = Object(error) as Partial<Error>
  return { message, stack, ...(cause !== undefined && { cause: described(cause) }) }
}
