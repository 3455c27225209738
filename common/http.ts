import axios, {
  AxiosError,
  type AxiosInstance,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
} from 'axios'
import { askAgain } from './ask-again'
import { schoolOrigins } from './deployment'
import { relayed, unreachableHeader } from './relay'

/** The failure of a request that nobody has answered: without a response, and with "Network" in its message. */
export function noAnswer({ config, request }: Partial<Pick<AxiosResponse, 'config' | 'request'>> = {}) {
  return new AxiosError('Network Error', AxiosError.ERR_NETWORK, config, request)
}

/** No service that a client talks to answers with a web page. A WLAN does so until somebody has signed in to it. */
export const isWebPage = (contentType: unknown) => /^text\/html/i.test(String(contentType))

/**
 * The HTTP client that every page builds its own rules on. It sends requests to the school's hosts through the
 * relay, and makes a plain network failure of the relay's unreachable mark and of a web page in place of an answer.
 * Relative addresses are joined to `base()` with one slash between, as it is at that moment. Request rules answer at
 * once, never with a promise: so a request leaves before the page goes on, and not only when it pauses.
 */
export function createHttp(base: () => string, timeout = 60_000): AxiosInstance {
  // No service sets the cookie that requests would wait for.
  const http = axios.create({ timeout, xsrfCookieName: '' })
  http.defaults.adapter = askAgain(axios.getAdapter(http.defaults.adapter))
  const { request: requestRules } = http.interceptors
  const use = requestRules.use.bind(requestRules)
  requestRules.use = (rule, failed) => use(rule, failed, { synchronous: true })
  // Request rules run last added first, so this one sees what the client's own rules have made.
  requestRules.use(request => {
    request.url = relayed(requestAddress(request, base()))
    request.baseURL = undefined
    return request
  })
  http.interceptors.response.use(
    response => {
      if (isWebPage(response.headers['content-type'])) throw noAnswer(response)
      return response
    },
    (failure: unknown) => {
      if (failure instanceof AxiosError && failure.response?.headers[unreachableHeader])
        throw noAnswer(failure)
      throw failure
    },
  )
  return http
}

function requestAddress({ url = '', baseURL }: InternalAxiosRequestConfig, base: string): string {
  if (/^([a-z][a-z\d+.-]*:)?\/\//i.test(url)) return url
  return `${(baseURL ?? base).replace(/\/+$/, '')}/${url.replace(/^\/+/, '')}`
}

/** Whether a request goes to the school, by its own address or by being relative: only then it may carry the token. */
export function isSchoolRequest({ url = '' }: { url?: string }): boolean {
  return !/^https?:/i.test(url) || schoolOrigins().includes(new URL(url).origin)
}

/**
 * Adds the login token to the body (a further field of a form) and to the query record, where the request has them.
 */
export function addToken(request: InternalAxiosRequestConfig, token: string): void {
  if (!isSchoolRequest(request)) return
  if (request.data instanceof FormData) request.data.append('token', token)
  else if (request.data && typeof request.data === 'object') request.data = { ...request.data, token }
  if (request.params) request.params = { ...request.params, token }
}

/** Lets a reply whose body has a `code` other than 0 fail as an HTTP error does, with the whole response. */
export function refuseCodes(http: AxiosInstance): void {
  http.interceptors.response.use(response => {
    const { code, error, message } = response.data ?? {}
    if (!code) return response
    const text = error ?? message ?? `Refused with code ${code}`
    throw new AxiosError(text, AxiosError.ERR_BAD_RESPONSE, response.config, response.request, response)
  })
}

/** The reply's body; fails with the response when there was one, else with the failure itself. */
export async function bodyOf<Body>(reply: Promise<AxiosResponse<Body>>): Promise<Body> {
  try {
    return (await reply).data
  } catch (failure) {
    throw (failure as AxiosError).response ?? failure
  }
}

/** What `bodyOf` fails with when the service has answered. */
export interface Refusal {
  status: number
  data: { code?: number; error?: string; message?: string }
}

/** The service's answer in a failure of `bodyOf`; undefined when it did not answer. */
export function refusalOf(failure: unknown): Refusal | undefined {
  return failure && typeof failure === 'object' && 'status' in failure && 'data' in failure
    ? (failure as Refusal)
    : undefined
}

/** An address as it may be logged: its query can hold a login token. */
export function loggedAddress(address: string): string {
  return address.replace(/[?#].*$/s, '')
}
