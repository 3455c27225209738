import axios, { type AxiosAdapter, AxiosHeaders } from 'axios'
import { askedAgainHeaders, unreachableHeader } from './relay'

declare module 'axios' {
  interface AxiosRequestConfig {
    /** It can be sent twice without harm, as every GET can. */
    repeatable?: boolean
  }
}

/** After so many milliseconds without anything of an answer the connection counts as one that has died in silence. */
const silence = 10_000

/**
 * What can be asked twice is asked once more when nothing of an answer comes. The first request stays open, since a slow
 * answer is still an answer: whichever comes first counts.
 */
export function askAgain(send: AxiosAdapter): AxiosAdapter {
  return request => {
    if (request.method !== 'get' && !request.repeatable) return send(request)
    return new Promise((done, fail) => {
      const { token: cancelToken, cancel } = axios.CancelToken.source()
      let open = 0
      const onDownloadProgress: typeof request.onDownloadProgress = progress => {
        clearTimeout(waiting)
        request.onDownloadProgress?.(progress)
      }
      function settle(result: () => void) {
        clearTimeout(waiting)
        cancel()
        result()
      }
      function ask(headers = request.headers) {
        open++
        send({ ...request, headers, cancelToken, onDownloadProgress }).then(
          answer => settle(() => done(answer)),
          failure => {
            // A refusal is an answer, too.
            const isAnswer = failure.response && !failure.response.headers?.[unreachableHeader]
            if (!--open || isAnswer) settle(() => fail(failure))
          },
        )
      }
      const waiting = setTimeout(
        () => ask(AxiosHeaders.from(request.headers).concat(askedAgainHeaders(request.url ?? ''))),
        silence,
      )
      ask()
    })
  }
}
