import type { AxiosRequestConfig } from 'axios'
import { deployment } from '#common/deployment'
import { type Answer, get, methodsOf, patch, post, remove } from '#common/endpoints'
import { bodyOf } from '#common/http'
import type { ClassInfo } from '#common/school/class-info'
import type { Student } from '#common/school/student'
import { http } from './http'

export interface ServerConfig {
  /** The project that the IDE opens when nothing else is asked for. */
  default_project_url: string
  /** Which audio and video connection a class uses. */
  trtc_model: 'electron' | 'web'
}

export interface SavedProject {
  id: number
  type: string
  status: string
  study_schedule_id?: number | null
  homework_id?: number | null
  scratch_url: string
  name?: string
  description?: string
}

export interface HomeworkProject {
  scratch_url: string
  name?: string
  description?: string
}

export interface LastSubmit {
  project?: { id: number; name: string; operation_guide?: string; description?: string } | null
  has_issued?: boolean
}

/** The service's REST API as the class client sees it. */
const endpoints = {
  LOGIN: post<{ token: string }>('/scratch-server/student/login'),
  SignUp: post('/scratch-server/student/sign_up'),
  GetVerifyCode: post('/scratch-server/student/verify_codes'),
  HybridLogin: post('/scratch-server/student/hybrid_login'),
  CheckVerifyCode: post('/scratch-server/student/verify_codes:check'),
  ResetPassword: post('/scratch-server/student/reset_password'),
  EditPassword: patch('/scratch-server/student/users:password'),
  UpdateUserInfo: patch('/scratch-server/student/users'),
  UpdateShipAddress: patch('/scratch-server/student/users:ship_address'),
  Users_profile: get<{ user?: Student }>('/scratch-server/student/users:profile'),
  SetMobile: post('/scratch-server/student/users:set_mobile'),
  UploadAvatar: post('/scratch-server/student/upload'),
  WisdomLogin: post<Answer<{ token: string }>>('/scratch-server/student/exchange_token'),

  GetSeries: get('/scratch-server/student/series'),
  GetCourseDetail: get('/scratch-server/student/series/{id}'),
  CreateBuySeriesOrder: post('/scratch-server/student/orders'),
  GetOrderStatus: get('/scratch-server/student/poll_order'),
  GetOrders: get('/scratch-server/student/orders'),
  GetOpenCourses: get('/scratch-server/student/open_courses'),
  GetArticles: get('/scratch-server/student/articles'),
  GetSoftwareByPlatform: get<{ software?: { resource_url: string } | null }>(
    '/scratch-server/student/softwares:latest',
  ),
  GetNotifications: get('/scratch-server/student/notifications'),

  GetWorkList: get('/scratch-server/student/programs'),
  QueryWorkDetail: get('/scratch-server/student/programs/{id}'),
  likeWork: get('/scratch-server/student/programs/{id}:like'),
  unLikeWork: get('/scratch-server/student/programs/{id}:unlike'),
  viewWork: get('/scratch-server/student/programs/{id}:view'),
  shareWork: get('/scratch-server/student/programs/{id}:share'),
  Comments: post('/scratch-server/student/comments'),
  DeleteComments: remove('/scratch-server/student/comments/{id}'),
  SetOpenProject: post('/scratch-server/student/programs'),
  SetPrivateProject: remove('/scratch-server/student/programs/{id}'),
  GetProjects: get('/scratch-server/student/projects'),
  GetProject: get<{ project: SavedProject }>('/scratch-server/student/projects/{id}'),
  UploadProjects: patch('/scratch-server/student/projects/{id}'),
  CreatedProject: post('/scratch-server/student/projects'),
  deleteOssScratch: remove('/scratch-server/student/projects/{project_id}'),

  GetStudySchedules: get('/scratch-server/student/study_schedules:calendar'),
  MakeStudySchedules: post('/scratch-server/student/study_schedules:book'),
  CancelStudySchedules: post('/scratch-server/student/study_schedules:cancel'),
  GetMyStudySchedules: get('/scratch-server/student/study_schedules'),
  GetNextStudySchedules: get<Pick<ClassInfo, 'study_schedule'>>(
    '/scratch-server/student/study_schedules:next',
  ),
  GetLastStudySchedules: get('/scratch-server/student/study_schedules:last'),
  GetClassInfo: get<ClassInfo>('/scratch-server/student/study_schedules:current'),
  GetOffLineClassInfo: get('/scratch-server/student/offline_schedules:current'),
  GetSingleClassInfo: get('/scratch-server/student/study_schedules/{id}'),
  GetUserCourseReports: get('/scratch-server/student/user_course_reports/{id}'),
  GetUserHomeworkReports: get('/scratch-server/student/user_homework_corrections/{id}'),
  GetHomeworks: get<{ homework: HomeworkProject }>('/scratch-server/student/homeworks/{id}'),
  EnterClass: post('/scratch-server/student/enter_class'),
  /** The video as one file, and as a playlist. */
  GetVideoUrl: get<{ video_url?: string; video_hls?: string }>('/scratch-server/student/video_url'),
  GetLastSubmit: post<Answer<LastSubmit>>('/student/student/get_last_submit'),
  GetMaterialFile: get('/student/student/courses/material'),
  GetCourseIntegrals: get('/integrals/student/course_integrals'),

  GetQQImToken: post('/scratch-server/student/login_tim'),
  GetImHistoryMsg: post('/inclass/student/getHistoryMessage'),
  UpdateSignallingStatus: post('/inclass/student/updateStatus_n'),
  SyncSignallingStatus: post('/inclass/student/syncStatus_n'),
  ReportDeviceStatus: post('/inclass/student/saveDeviceStatus_n'),
  UserDeviceInfos: post('/scratch-server/student/user_device_infos'),
  SendBatchSendMsg: post('/inclass/student/batchSendMsg'),
  UploadFile: post('/scratch-server/student/upload_im'),
  PingWebsite: get('/student/student/ping'),
  GiveIntegrals: post('/integrals/student/giveIntegrals'),
  StarGrant: post('/integrals/student/integrals/bestowal'),
  GetFeedback: post('/manager/api/manager/feedback_conf/getall'),
  PostFeedback: post('/student/student/feedback/add'),
  PostExamination: post('/student/student/examination/commit'),
  GetWisdomCourse: post('/wisdom_campus/student/interesting_course_get'),
  GetCommunityUserQrCode: post('/student/student/getCommunityUserQrCode'),
  GetCommunityUserQrLoginState: post('/student/student/getCommunityUserQrLoginState'),
  CheckQrcodeType: post('/student/student/check_qrcode_type'),
  GetQrcode2Community: post('/student/student/get_qrcode_to_community'),

  GetClientConfig: get<{ client_config: ServerConfig }>('/scratch-server/student/client_config'),
  GetServerUnix: get<Answer<{ timestamp?: number }>>('/student/student/get_unix'),
  OssAuth: post('/ossmgr/api/oss/auth'),
}

const disableList = '/client-config/trtc_native_disable_list.json'

/** One method for each endpoint. A promise fails with the response, or with the bare failure when none came. */
export const $Ajax = {
  ...methodsOf(endpoints, http),

  SendHeartBeat: (beat: object, options?: AxiosRequestConfig) =>
    bodyOf(http.post<Answer>('/inclass/student/heartBeat', beat, options)),

  UploadMt: (form: FormData, options?: AxiosRequestConfig) =>
    bodyOf(http.post('/scratch-server/student/upload_mt', form, options)),

  /** The text of a file at a whole address. */
  GetPythonFile: (address: string, options?: AxiosRequestConfig) =>
    bodyOf(http.get<string>(address, options)),

  /** Ids of students whose computers fail with the desktop's own audio and video; never from a cache. */
  GetTrtcNativeDisableList: () =>
    bodyOf(http.get<number[]>(deployment().siteOrigin + disableList, { params: { t: Date.now() } })),
}
