import type { AxiosRequestConfig } from 'axios'
import { deployment } from '#common/deployment'
import {
  type Answer,
  ask,
  askAnswer,
  get,
  getAnswer,
  methodsOf,
  patch,
  post,
  postAnswer,
  remove,
} from '#common/endpoints'
import { bodyOf } from '#common/http'
import type { AgoraLogin, ClassLogin } from '#common/school/class-login'
import type { ClientConfig } from '#common/school/client-config'
import { schoolEndpoints } from '#common/school/endpoints'
import type { FeedbackQuestion } from '#common/school/feedback'
import type { StudySchedule } from '#common/school/lesson'
import type { Homework, LastSubmit } from '#common/school/work'
import { http } from './http'

/** The service's REST API as the class client sees it. Paths and fields are the service's, the names ours. */
const endpoints = {
  ...schoolEndpoints,

  GetVerifyCode: post('/scratch-server/student/verify_codes'),
  HybridLogin: post('/scratch-server/student/hybrid_login'),
  UpdateShipAddress: patch('/scratch-server/student/users:ship_address'),
  SetMobile: post('/scratch-server/student/users:set_mobile'),
  WisdomLogin: postAnswer<{ token: string }>('/scratch-server/student/exchange_token'),

  GetOrderStatus: get('/scratch-server/student/poll_order'),
  GetOrders: get('/scratch-server/student/orders'),
  GetOpenCourses: get('/scratch-server/student/open_courses'),
  GetArticles: get('/scratch-server/student/articles'),
  GetSoftwareByPlatform: get<{ software?: { resource_url: string } | null }>(
    '/scratch-server/student/softwares:latest',
  ),

  GetWorkList: get('/scratch-server/student/programs'),
  QueryWorkDetail: get('/scratch-server/student/programs/{id}'),
  likeWork: get('/scratch-server/student/programs/{id}:like'),
  unLikeWork: get('/scratch-server/student/programs/{id}:unlike'),
  viewWork: get('/scratch-server/student/programs/{id}:view'),
  shareWork: get('/scratch-server/student/programs/{id}:share'),
  Comments: post('/scratch-server/student/comments'),
  DeleteComments: remove('/scratch-server/student/comments/{id}'),
  /** An id for a work that is not saved yet. */
  GetProjectId: getAnswer<{ project_id: number }>('/student/student/project/gen_id'),
  CreatedProject: post('/scratch-server/student/projects'),

  GetStudySchedules: get('/scratch-server/student/study_schedules:calendar'),
  MakeStudySchedules: post('/scratch-server/student/study_schedules:book'),
  CancelStudySchedules: post('/scratch-server/student/study_schedules:cancel'),
  GetOffLineClassInfo: get<{ offline_schedule?: Partial<StudySchedule> | null }>(
    '/scratch-server/student/offline_schedules:current',
  ),
  GetSingleClassInfo: get('/scratch-server/student/study_schedules/{id}'),
  GetHomeworks: get<{ homework: Homework }>('/scratch-server/student/homeworks/{id}', 'homework'),
  EnterClass: post('/scratch-server/student/enter_class'),
  GetLastSubmit: askAnswer<LastSubmit>('/student/student/get_last_submit'),
  GetMaterialFile: get('/student/student/courses/material'),
  GetCourseIntegrals: getAnswer<{ details: { desc: string; num: number }[] }>(
    '/integrals/student/course_integrals',
  ),

  GetQQImToken: ask<ClassLogin>('/scratch-server/student/login_tim', 'qim_token'),
  LoginAgora: ask<AgoraLogin>('/scratch-server/student/login_agora', 'rtm_token'),
  /** `orginMessage` is spelled so by the service. */
  GetImHistoryMsg: askAnswer<{ msgId?: string; timeStamp?: number; orginMessage?: string[] }>(
    '/inclass/student/getHistoryMessage',
  ),
  UpdateSignallingStatus: post('/inclass/student/updateStatus_n'),
  SyncSignallingStatus: post('/inclass/student/syncStatus_n'),
  ReportDeviceStatus: post('/inclass/student/saveDeviceStatus_n'),
  UserDeviceInfos: post('/scratch-server/student/user_device_infos'),
  SendBatchSendMsg: post('/inclass/student/batchSendMsg'),
  UploadFile: post<{ access_url: string }>('/scratch-server/student/upload_im', 'access_url'),
  PingWebsite: get('/student/student/ping'),
  /** Its `request_id` lets it count once, but only where the service knows that field. */
  GiveIntegrals: postAnswer<{ give_integrals_num: number }>('/integrals/student/giveIntegrals'),
  StarGrant: post('/integrals/student/integrals/bestowal'),
  GetFeedback: askAnswer<{ items: FeedbackQuestion[] }>('/manager/api/manager/feedback_conf/getall'),
  PostFeedback: post('/student/student/feedback/add'),
  PostExamination: post('/student/student/examination/commit'),
  GetCommunityUserQrCode: postAnswer<{ url: string; give_integrals_num: number }>(
    '/student/student/getCommunityUserQrCode',
  ),
  CheckQrcodeType: askAnswer<{ type: number }>('/student/student/check_qrcode_type'),

  GetClientConfig: get<{ client_config: ClientConfig }>(
    '/scratch-server/student/client_config',
    'client_config',
  ),
  GetServerUnix: getAnswer<{ timestamp?: number }>('/student/student/get_unix'),
}

/** One method for each endpoint. A promise fails with the response, or with the bare failure when none came. */
export const $Ajax = {
  ...methodsOf(endpoints, http),

  SendHeartBeat: (beat: object, options?: AxiosRequestConfig) =>
    bodyOf(http.post<Answer>('/inclass/student/heartBeat', beat, options)),

  UploadMt: (form: FormData, options?: AxiosRequestConfig) =>
    bodyOf(http.post('/scratch-server/student/upload_mt', form, options)),

  /** Whether a phone has read the student's code. Without a body: the header alone says who asks. */
  GetCommunityUserQrLoginState: () =>
    bodyOf(http.post<Answer<{ state: boolean }>>('/student/student/getCommunityUserQrLoginState')),

  /** The text of a file at a whole address. */
  GetPythonFile: (address: string, options?: AxiosRequestConfig) =>
    bodyOf(http.get<string>(address, options)),

  /** Ids of students whose computers fail with the desktop's own audio and video; never from a cache. */
  GetTrtcNativeDisableList: () =>
    bodyOf(http.get<number[]>(deployment().mediaDisabledList, { params: { t: Date.now() }, timeout: 5000 })),
}
