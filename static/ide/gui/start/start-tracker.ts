/*
 * Creates the log tracker with an HTTP client of its own, puts it on the page, and sends uncaught
 * errors both to the log and to the error report. idePage.userInfo must be set before. When the
 * user becomes known later, updatePlugsConfig renews the user for monitoring, for the tracker's
 * defaults and for error reports together.
 */
import { reportError } from '#common/error-report'
import { createHttp, loggedAddress } from '#common/http'
import { Tracker } from '#common/log-tracker'
import { setMonitoringUser } from '#common/monitoring'
import { iPadApp, isMac, isQApp } from '../kit/device'
import { record } from '../log'
import { hostPage, idePage, type UserInfo } from '../page'
import type { Product } from '../product'
import { isDev } from './environment'

/** Starts the page's log tracker; whatever goes wrong from now on is reported. */
export function startTracker({ version, logSource, logDefaults }: Product): void {
  // Not the client of the service: the log store must not see the login token.
  const http = createHttp(() => '')
  // A 203 is refused like any status outside 200 to 299, so a request answered that way rejects.
  http.defaults.validateStatus = status => status >= 200 && status < 300 && status !== 203
  const tracker = new Tracker({
    projectName: 'IDE',
    upload: { source: () => `${logSource}${isDev ? '-test' : ''}`, http },
  })
  // An empty id, which startIde sets when the host names no user, is logged as 8888; "12" becomes
  // the number 12.
  const { user_id } = idePage.userInfo
  tracker.addDefaultParams({
    client_type: clientType(),
    web_version: hostPage.version,
    ide_version: version,
    version: '',
    user_id: user_id === '' ? 8888 : Number.parseInt(String(user_id), 10),
    ...logDefaults,
  })
  idePage.tracker = tracker

  // Shared by the two functions below: the first replaces it, the error listener reads it when an
  // error happens. Errors before the first update go out with an empty user.
  let user = {}
  idePage.updatePlugsConfig = ({ user_id, name, nickname }: UserInfo) => {
    const username = `${name}(${nickname})`
    user = { id: user_id, username }
    setMonitoringUser(user_id, username)
    tracker.addDefaultParams({ user_id: Number.parseInt(String(user_id), 10), user_name: username })
  }

  addEventListener('error', ({ message, filename, lineno, colno, error }) => {
    // Errors without a script of their own name the page.
    const text = `onerror: message=${message}; source: ${loggedAddress(filename)}; lineno: ${lineno}; colno: ${colno}; error: ${error}`
    tracker.error({ ...record('window_onerror', ['error'], text), code: 1 })
    console.warn(text)
    const environment = isDev ? 'development' : 'production'
    void reportError(error ?? message, { release: version, environment, extra: { user } })
  })
}

function clientType(): string {
  if (isQApp) return isMac ? 'mac' : 'win'
  return iPadApp ? 'ipad' : 'web'
}
