import { release } from 'node:os'
import { applicationVersion } from './version'

export interface ReportedUser {
  id?: unknown
  name?: unknown
  username?: unknown
}

/** Tells the error-reporting service what broke. Without its address nothing is sent, and a failure is not told. */
export class CrashReports {
  /** Settles when the newest report has left; the application ends no earlier. */
  sent = Promise.resolve()

  constructor(
    readonly address: string,
    readonly user: ReportedUser | undefined,
  ) {}

  send(origin: string, error: unknown): void {
    this.sent = this.#send(origin, error)
  }

  async #send(origin: string, error: unknown): Promise<void> {
    if (!this.address) return
    const { user } = this
    const report = {
      company: 'companyName',
      release: applicationVersion,
      os: `${process.platform} ${release()}`,
      origin,
      message: error instanceof Error ? error.message : String(error),
      stack: error instanceof Error ? error.stack : undefined,
      user: user && { id: user.id, name: user.name || user.username },
    }
    await fetch(this.address, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(report),
      signal: AbortSignal.timeout(5000),
    }).catch(() => {})
  }
}
