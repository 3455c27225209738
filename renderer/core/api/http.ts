import { type AxiosInstance, CanceledError, type InternalAxiosRequestConfig } from 'axios'
import { apiBase } from '#common/deployment'
import { addToken, createHttp, isSchoolRequest, refuseCodes } from '#common/http'

/** The portal's one HTTP client, answering with whole responses. On the web the portal may stand in the sandbox. */
export const $http = createHttp(() => apiBase(location.origin.includes('sandbox')))

export interface Session {
  token(): string
  /** The service no longer takes the token. */
  expired(): void
}

/**
 * Requests carry the student's token, and a refused token ends the session. What was asked for a student who has left
 * meanwhile fails as cancelled, so that no store can take it for the next one's.
 */
export function useSession(http: AxiosInstance, session: Session): void {
  const refuseLate = (request?: InternalAxiosRequestConfig) => {
    const sent = request?.headers.get('token')
    if (sent && sent !== session.token()) throw new CanceledError('The student has left', request)
  }
  http.interceptors.request.use(request => {
    const token = session.token()
    addToken(request, token)
    if (token && isSchoolRequest(request)) request.headers.set('token', token)
    return request
  })
  http.interceptors.response.use(
    response => {
      refuseLate(response.config)
      return response
    },
    failure => {
      refuseLate(failure.config)
      throw failure
    },
  )
  refuseCodes(http)
  http.interceptors.response.use(undefined, failure => {
    if (failure.response?.status === 401 && session.token()) session.expired()
    throw failure
  })
}
