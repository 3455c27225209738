import { AxiosError, type AxiosRequestConfig } from 'axios'
import { createHttp, loggedAddress } from '#common/http'
import { log, logFailure } from '../log'
import { hostPage, idePage } from '../page'
import type { Endpoints } from './addresses'

/** Requests of the IDE. Each answers the reply's body, and fails with the whole reply or, without one, the error. */
export interface IdeHttp {
  get<Body>(path: string, query?: object): Promise<Body>
  post<Body>(path: string, body?: object, options?: AxiosRequestConfig): Promise<Body>
  delete<Body>(path: string, query?: object): Promise<Body>
}

export function createIdeHttp(
  { requestBase, integralsUrl }: Pick<Endpoints, 'requestBase' | 'integralsUrl'>,
  version: string,
): IdeHttp {
  const http = createHttp(() => requestBase)
  // A list repeats its key for each of its elements.
  http.defaults.paramsSerializer = { indexes: null }
  http.interceptors.request.use(request => {
    const { url = '' } = request
    // The asset host and the log store must never see the login token.
    if (
      !/^https?:/i.test(url) ||
      url === integralsUrl ||
      url.startsWith(`${requestBase.replace(/\/$/, '')}/`)
    )
      request.headers.set({ token: idePage.userInfo.token, appid: 1, ver: version })
    return request
  })

  async function send<Body>(request: AxiosRequestConfig & { url: string }): Promise<Body> {
    const address = loggedAddress(request.url)
    try {
      const reply = await http.request<Body>(request)
      if (reply.status === 203) {
        logFailure('request_exception', ['request'], `${reply.statusText}; url:  ${address}`)
        throw reply.statusText
      }
      log('response_success', ['request'], address)
      return reply.data
    } catch (failure) {
      if (!(failure instanceof AxiosError)) throw failure
      logFailure('request_exception', ['request'], `${address};${failure.message}`)
      if (failure.response?.status === 401)
        void hostPage.tavoLoginEnded?.(String(failure.config?.headers.token ?? ''))
      throw failure.response ?? failure
    }
  }

  return {
    get: (url, params) => send({ url, params }),
    post: (url, data, options) => send({ ...options, method: 'post', url, data }),
    delete: (url, params) => send({ method: 'delete', url, params }),
  }
}
