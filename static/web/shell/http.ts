import type { AxiosError, AxiosResponse } from 'axios'
import { addToken, createHttp, isSchoolRequest, loggedAddress, refuseCodes } from '#common/http'
import type { TrackerItem } from '#common/log-tracker'
import { relayTarget } from '#common/relay'
import { clientVersion } from './version'
import { TrackerEvent } from './vocabulary/tracker-event'
import { WebConfig } from './web-config'

/** The class client's one HTTP client. Its callers get the whole response. */
export const http = createHttp(() => WebConfig.apiBase)

export interface RequestRules {
  /** The login token of this moment. */
  token(): string
  /** The service no longer accepts the token. */
  loginEnded(): void
  log(record: TrackerItem): void
}

/** From here on every request carries the token, obeys the reply's `code` and leaves a log record. */
export function installRequestRules({ token, loginEnded, log }: RequestRules): void {
  const logged = (result: AxiosResponse | AxiosError) => {
    const record = resultRecord(result)
    if (record) log(record)
  }
  http.interceptors.request.use(request => {
    if (isSchoolRequest(request)) {
      addToken(request, token())
      request.headers.set({ token: token(), appId: 1, ver: clientVersion })
    }
    request.url = sentPath(request.url ?? '')
    return request
  })
  http.interceptors.response.use(
    response => {
      logged(response)
      return response
    },
    (failure: AxiosError) => {
      const sent = failure.config?.headers.get('token')
      // A late refusal may mean the login before this one.
      if (failure.response?.status === 401 && sent && sent === token()) loginEnded()
      logged(failure)
      throw failure
    },
  )
  // Last, so that the log hears of an answered request only once.
  refuseCodes(http)
}

/** Most endpoints are named without the path of their family. Whole addresses stay. */
export function sentPath(address: string): string {
  if (/^https?:/i.test(address)) return address
  const path = `/${address.replace(/^\/+/, '')}`
  return /\/(student|ossmgr|manager|nest-server)\//.test(path) ? path : `/scratch-server/student${path}`
}

/** What the log is told about a request; heartbeats are too many for it. */
function resultRecord(result: AxiosResponse | AxiosError): TrackerItem | undefined {
  const sent = result.config?.url ?? ''
  const url = loggedAddress(relayTarget(sent) ?? sent)
  if (url.includes('/student/heartBeat')) return
  if (!(result instanceof Error))
    return { event_id: TrackerEvent.RESPONSE_SUCCESS, message: '请求成功', code: 0, payload: { url } }
  if (result.response)
    return {
      event_id: TrackerEvent.RESPONSE_EXCEPTION,
      message: '有状态码的请求失败',
      code: 1,
      payload: { url, status: result.response.status },
    }
  return {
    event_id: TrackerEvent.REQUEST_EXCEPTION,
    message: result.message,
    code: 1,
    payload: { url },
  }
}
