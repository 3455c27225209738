import type { AxiosRequestConfig, AxiosResponse } from 'axios'
import { type Answer, methodsOf } from '#common/endpoints'
import { bodyOf } from '#common/http'
import { endpoints } from './endpoints'
import { $http } from './http'

const lesson = '/scratch-server/student'

/** One method for each endpoint of the service. A promise fails with the response, or without one for silence. */
export const $Ajax = {
  ...methodsOf(endpoints, $http, { params: {} }),

  /** Without a query: that would carry the token. */
  GetServerUnix(timeout: number): Promise<Answer<{ timestamp: number }>> {
    return bodyOf($http.get('/student/student/get_unix', { timeout }))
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
