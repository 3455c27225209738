import type { AxiosInstance } from 'axios'
import { deployment } from '#common/deployment'
import { addToken, createHttp, isSchoolRequest, refuseCodes } from '#common/http'

/** The portal's one HTTP client, answering with whole responses. */
export const $http = createHttp(() => `${deployment().apiOrigin}/v1`)

export interface Session {
  token(): string
  /** The service no longer takes the token. */
  expired(): void
}

/** Requests carry the student's token, and a refused token ends the session. */
export function useSession(http: AxiosInstance, session: Session): void {
  http.interceptors.request.use(request => {
    const token = session.token()
    addToken(request, token)
    if (token && isSchoolRequest(request)) request.headers.set('token', token)
    return request
  })
  refuseCodes(http)
  http.interceptors.response.use(undefined, failure => {
    if (failure.response?.status === 401 && session.token()) session.expired()
    throw failure
  })
}
