import { askAnswer, get, getAnswer, patch, post, postAnswer } from '#common/endpoints'
import { schoolEndpoints } from '#common/school/endpoints'
import type { LessonHours } from '#common/school/order'
import type { BoughtSeries } from '#common/school/series'

/** The service's REST API: verb, path and reply are the service's, the names ours. */
export const endpoints = {
  ...schoolEndpoints,

  // Account
  GetVerifyCode: post('/student/student/v2/verify_codes'),
  StatisticsData: post('/inclass/api/data_statistics/statistics_data'),
  GetIntegralsInfo: askAnswer<{ user_integrals: number; user_all_integrals: number }>(
    '/integrals/student/getIntegralsInfo',
  ),

  // Series and lessons
  GetBoughtSeries: get('/scratch-server/student/series:bought'),
  GetSeriesPackage: askAnswer<{ items?: unknown[] | null } | null>('/student/student/series_package/list'),
  GetCurrentPackageDetail: askAnswer('/student/student/series_package/get'),
  GetTrial: post('/student/student/course/get_trial'),
  GetCanShowTrialClass: getAnswer<{ should_show_trial_class: boolean }>(
    '/student/student/trial_class/showing',
  ),
  GetTrialClass: post('/student/student/trial_class'),
  GetCourseInfo: get<{ course: unknown }>('/scratch-server/student/courses/{id}', 'course'),
  GetCurrentStudySchedules: schoolEndpoints.GetClassInfo,
  GetSeriesBoughtV2: getAnswer<BoughtSeries[] | null>('/student/student/v2/study_schedules/purchased'),
  GetStudySchedulesV2: getAnswer('/student/student/v2/study_schedules'),
  AskLeave: patch('/scratch-server/student/ask_leave'),
  GetUserClasses: get<Partial<LessonHours>>('/scratch-server/student/classes'),

  // Works
  sentenceRecognition: postAnswer<{ Result: string }>('/nest-server/thirdParty/sentenceRecognition'),

  // Orders
  GetUserOrders: askAnswer<{ list?: unknown[] | null; count: number }>('/nest-server/order/getUserOrders'),
  createAlipay: postAnswer<{ outTradeNo: string; qrCode: string }>('/nest-server/payment/createAlipay'),
  createWechatPay: postAnswer<{ orderNo: string; qrcodeUrl: string }>('/nest-server/payment/createWechatPay'),
  existOrderComplete: getAnswer<boolean>('/nest-server/order/existOrderComplete'),

  // The rest
  GetBanner: getAnswer<unknown[] | null>('/nest-server/market/getBanners'),
  UserDeviceInfos: post('/nest-server/equipment/insertUserEquipment'),
  CheckUpgrade: askAnswer<{ upgrade: number; new_version_info?: Record<string, unknown> } | undefined>(
    '/student/student/check_upgrade',
  ),
}
