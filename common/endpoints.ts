import type { AxiosInstance, AxiosRequestConfig } from 'axios'
import { bodyOf, noAnswer } from './http'

type Verb = 'get' | 'post' | 'patch' | 'delete'

/** One address of the service's REST API. */
export interface Endpoint<Reply = unknown> {
  verb: Verb
  /** `{name}` is taken out of what the caller gives. */
  path: string
  /**
   * A field that every true answer has, and the service never leaves out: some networks answer in its place with an
   * empty record.
   */
  proof?: string
  /** A POST that can be sent twice without harm: it only reads. */
  repeatable?: boolean
  /** Never set: it carries the type of the reply's body. */
  reply?: Reply
}

const endpoint =
  (verb: Verb, repeatable?: boolean) =>
  <Reply = Record<string, unknown>>(path: string, proof?: keyof Reply & string): Endpoint<Reply> => ({
    verb,
    path,
    proof,
    repeatable,
  })

export const get = endpoint('get')
export const post = endpoint('post')
export const patch = endpoint('patch')
export const remove = endpoint('delete')
/** By POST as well, but it only reads. */
export const ask = endpoint('post', true)

/** Answer of the newer endpoints. */
export interface Answer<Data = unknown> {
  code: 0
  data: Data
}

const answering =
  (verb: Verb, repeatable?: boolean) =>
  <Data = unknown>(path: string) =>
    endpoint(verb, repeatable)<Answer<Data>>(path, 'code')

/** Endpoints that answer with `code` and `data`. */
export const getAnswer = answering('get')
export const postAnswer = answering('post')
export const askAnswer = answering('post', true)

type Given = (Omit<AxiosRequestConfig, 'url' | 'method' | 'data'> & { [part: string]: unknown }) | FormData

export type Methods<Endpoints extends Record<string, Endpoint>> = {
  [Name in keyof Endpoints]: (
    given?: Given,
    more?: AxiosRequestConfig,
  ) => Promise<NonNullable<Endpoints[Name]['reply']>>
}

/**
 * A method for each endpoint: GET and DELETE take request options, the others a body, with `more` options beside it. Each
 * gives the reply's body, and fails as `bodyOf` does.
 * @param options of every GET and DELETE, unless the caller says otherwise
 */
export function methodsOf<Endpoints extends Record<string, Endpoint>>(
  endpoints: Endpoints,
  http: AxiosInstance,
  options: AxiosRequestConfig = {},
): Methods<Endpoints> {
  function send(
    { verb, path, repeatable }: Endpoint,
    given: Given,
    more?: AxiosRequestConfig,
  ): Promise<unknown> {
    const fields = given as Record<string, unknown>
    const parts = [...path.matchAll(/{(\w+)}/g)].map(([, name]) => name!)
    const address = path.replace(/{(\w+)}/g, (_, name) => encodeURIComponent(String(fields[name] ?? '')))
    if (verb === 'post' || verb === 'patch')
      return bodyOf(http[verb](address, given, { repeatable, ...more }))
    const rest = Object.fromEntries(Object.entries(fields).filter(([name]) => !parts.includes(name)))
    return bodyOf(http[verb](address, { ...options, ...rest, ...more }))
  }
  const method =
    (entry: Endpoint) =>
    async (given: Given = {}, more?: AxiosRequestConfig) => {
      const body = await send(entry, given, more)
      if (entry.proof && !Object.hasOwn(Object(body), entry.proof)) throw noAnswer()
      return body
    }
  return Object.fromEntries(
    Object.entries(endpoints).map(([name, entry]) => [name, method(entry)]),
  ) as Methods<Endpoints>
}
