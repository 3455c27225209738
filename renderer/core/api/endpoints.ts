import { type Answer, get, patch, post, remove } from '#common/endpoints'
import type { TlInfo, User } from '../stores/user'

/** The service's REST API: name, verb, path and reply. */
export const endpoints = {
  // Account
  LOGIN: post<{ token: string }>('/scratch-server/student/login'),
  SignUp: post('/scratch-server/student/sign_up'),
  CheckVerifyCode: post('/scratch-server/student/verify_codes:check'),
  ResetPassword: post('/scratch-server/student/reset_password'),
  EditPassword: patch('/scratch-server/student/users:password'),
  UpdateUserInfo: patch<{ user: User }>('/scratch-server/student/users'),
  Users_profile: get<{ user: User; tl_info?: TlInfo }>('/scratch-server/student/users:profile'),
  UploadAvatar: post<{ access_url: string }>('/scratch-server/student/upload'),
  StatisticeData: post('/inclass/api/data_statistics/statistics_data'),
  GetNotifications: get<{ total: number }>('/scratch-server/student/notifications'),
  GetIntegralsInfo: post<Answer<{ user_integrals: number; user_all_integrals: number }>>(
    '/integrals/student/getIntegralsInfo',
  ),

  // Series and lessons
  GetSeries: get('/scratch-server/student/series'),
  GetBoughtSeries: get('/scratch-server/student/series:bought'),
  GetCourseDetail: get('/scratch-server/student/series/{id}'),
  GetSeriesPackage: post<Answer<{ items: unknown[] }>>('/student/student/series_package/list'),
  GetCurrentPackageDetail: post<Answer>('/student/student/series_package/get'),
  GetTrial: post('/student/student/course/get_trial'),
  GetCanShowTrialClass: get<Answer<{ should_show_trial_class: boolean }>>(
    '/student/student/trial_class/showing',
  ),
  GetTrialClass: post('/student/student/trial_class'),
  GetCourseInfo: get('/scratch-server/student/courses/{id}'),
  GetMyStudySchedules: get('/scratch-server/student/study_schedules'),
  GetNextStudySchedules: get('/scratch-server/student/study_schedules:next'),
  GetLastStudySchedules: get('/scratch-server/student/study_schedules:last'),
  GetCurrentStudySchedules: get('/scratch-server/student/study_schedules:current'),
  GetClassInfo: get('/scratch-server/student/study_schedules:current'),
  GetSeriesBoughtV2: get<Answer>('/student/student/v2/study_schedules/purchased'),
  GetStudySchedulesV2: get<Answer>('/student/student/v2/study_schedules'),
  AskLeave: patch('/scratch-server/student/ask_leave'),
  GetUserCourseReports: get('/scratch-server/student/user_course_reports/{id}'),
  GetUserHomeworkReports: get('/scratch-server/student/user_homework_corrections/{id}'),
  GetVideoUrl: get<{ video_url: string }>('/scratch-server/student/video_url'),
  GetCoursePPT: get<Answer<{ url: string }[]>>('/nest-server/courseware/getCourseware'),
  GetUserClasses: get('/scratch-server/student/classes'),

  // Works
  GetProjects: get<{ projects: unknown[]; total: number }>('/scratch-server/student/projects'),
  UploadProjects: patch('/scratch-server/student/projects/{id}'),
  SetOpenProject: post('/scratch-server/student/programs'),
  SetPrivateProject: remove('/scratch-server/student/programs/{id}'),
  deleteOssScratch: remove('/scratch-server/student/projects/{project_id}'),
  OssAuth:
    post<Answer<{ dir: string; accessid: string; policy: string; signature: string; host: string }>>(
      '/ossmgr/api/oss/auth',
    ),
  sentenceRecognition: post<Answer<{ Result: string }>>('/nest-server/thirdParty/sentenceRecognition'),

  // Orders
  CreateBuySeriesOrder: post('/scratch-server/student/orders'),
  GetUserOrders: post<Answer<{ list: unknown[]; count: number }>>('/nest-server/order/getUserOrders'),
  createAlipay: post<Answer<{ outTradeNo: string; qrCode: string }>>('/nest-server/payment/createAlipay'),
  createWechatPay: post<Answer<{ orderNo: string; qrcodeUrl: string }>>(
    '/nest-server/payment/createWechatPay',
  ),
  existOrderComplete: get<Answer<boolean>>('/nest-server/order/existOrderComplete'),

  // The rest
  GetBanner: get<Answer<unknown[]>>('/nest-server/market/getBanners'),
  GetQrcode2Community: post('/student/student/get_qrcode_to_community'),
  UserDeviceInfos: post('/nest-server/equipment/insertUserEquipment'),
  CheckUpgrade: post<Answer<{ upgrade: number; new_version_info?: Record<string, unknown> } | undefined>>(
    '/student/student/check_upgrade',
  ),
}
