import type { AxiosRequestConfig, AxiosResponse } from 'axios'
import { bodyOf } from '#common/http'
import { runCaptcha } from '#platform/captcha/captcha'
import { type Answer, type Endpoint, endpoints } from './endpoints'
import { $http } from './http'

type Options = Omit<AxiosRequestConfig, 'url' | 'method' | 'data'> & { id?: unknown; project_id?: unknown }
type Body = Record<string, unknown> | FormData

type Endpoints = typeof endpoints
type Methods = {
  [Name in keyof Endpoints]: Endpoints[Name] extends Endpoint<infer Reply>
    ? (given?: Options | Body) => Promise<Reply>
    : never
}

/** GET and DELETE methods take request options, the others a body; what the path names is taken out of either. */
function method<Reply>({ verb, path }: Endpoint<Reply>): (given?: Options | Body) => Promise<Reply> {
  return (given = {}) => {
    const names = [...path.matchAll(/{(\w+)}/g)].map(match => match[1]!)
    const fields = given as Record<string, unknown>
    const url = names.reduce(
      (address, name) => address.replace(`{${name}}`, encodeURIComponent(String(fields[name] ?? ''))),
      path,
    )
    if (verb === 'post' || verb === 'patch') return bodyOf($http[verb]<Reply>(url, given))
    const options = Object.fromEntries(Object.entries(given).filter(([name]) => !names.includes(name)))
    return bodyOf($http[verb]<Reply>(url, { params: {}, ...options }))
  }
}

const methods = Object.fromEntries(
  Object.entries(endpoints).map(([name, endpoint]) => [name, method(endpoint as Endpoint<unknown>)]),
) as Methods

const lesson = '/scratch-server/student'

/** One method for each endpoint of the service. A promise fails with the response, or without one for silence. */
export const $Ajax = {
  ...methods,

  /** Sends the SMS code once the student has passed the captcha. */
  async GetVerifyCode(fields: { mobile: string; sms_type: number }): Promise<Answer> {
    const { ticket, randstr } = await runCaptcha()
    const body = { ...fields, ticket, rand_str: randstr }
    return bodyOf($http.post<Answer>('/student/student/v2/verify_codes', body))
  },

  GetServerUnix(): Promise<Answer<{ timestamp: number }>> {
    // The portal's start waits for the answer.
    return bodyOf($http.get('/student/student/get_unix', { timeout: 5000 }))
  },

  GetStudyScheduleInfo(id: number): Promise<Answer> {
    return bodyOf($http.get(`/student/student/v2/study_schedules/${id}/details`, { params: {} }))
  },

  UploadMt(form: FormData, options: AxiosRequestConfig = {}): Promise<unknown> {
    return bodyOf($http.post(`${lesson}/upload_mt`, form, options))
  },

  /** This one and the next answer with the whole response. */
  CancelLeave(fields: { study_schedule_id: number }): Promise<AxiosResponse> {
    return $http.patch(`${lesson}/cancel_leave`, fields)
  },

  EnterClass(fields: { study_schedule_id: number }): Promise<AxiosResponse> {
    return $http.post(`${lesson}/enter_class`, fields)
  },
}
