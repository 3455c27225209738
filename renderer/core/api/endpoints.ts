import { type Answer, get, patch, post } from '#common/endpoints'
import type { ClassInfo } from '#common/school/class-info'
import { schoolEndpoints } from '#common/school/endpoints'
import type { BoughtSeries } from '#common/school/series'

/** The service's REST API: name, verb, path and reply. */
export const endpoints = {
  ...schoolEndpoints,

  // Account
  StatisticeData: post('/inclass/api/data_statistics/statistics_data'),
  GetIntegralsInfo: post<Answer<{ user_integrals: number; user_all_integrals: number }>>(
    '/integrals/student/getIntegralsInfo',
  ),

  // Series and lessons
  GetBoughtSeries: get('/scratch-server/student/series:bought'),
  GetSeriesPackage: post<Answer<{ items: unknown[] }>>('/student/student/series_package/list'),
  GetCurrentPackageDetail: post<Answer>('/student/student/series_package/get'),
  GetTrial: post('/student/student/course/get_trial'),
  GetCanShowTrialClass: get<Answer<{ should_show_trial_class: boolean }>>(
    '/student/student/trial_class/showing',
  ),
  GetTrialClass: post('/student/student/trial_class'),
  GetCourseInfo: get('/scratch-server/student/courses/{id}'),
  GetCurrentStudySchedules: get<ClassInfo>('/scratch-server/student/study_schedules:current'),
  GetSeriesBoughtV2: get<Answer<BoughtSeries[] | undefined>>('/student/student/v2/study_schedules/purchased'),
  GetStudySchedulesV2: get<Answer>('/student/student/v2/study_schedules'),
  AskLeave: patch('/scratch-server/student/ask_leave'),
  GetUserClasses: get('/scratch-server/student/classes'),

  // Works
  sentenceRecognition: post<Answer<{ Result: string }>>('/nest-server/thirdParty/sentenceRecognition'),

  // Orders
  GetUserOrders: post<Answer<{ list: unknown[]; count: number }>>('/nest-server/order/getUserOrders'),
  createAlipay: post<Answer<{ outTradeNo: string; qrCode: string }>>('/nest-server/payment/createAlipay'),
  createWechatPay: post<Answer<{ orderNo: string; qrcodeUrl: string }>>(
    '/nest-server/payment/createWechatPay',
  ),
  existOrderComplete: get<Answer<boolean>>('/nest-server/order/existOrderComplete'),

  // The rest
  GetBanner: get<Answer<unknown[]>>('/nest-server/market/getBanners'),
  UserDeviceInfos: post('/nest-server/equipment/insertUserEquipment'),
  CheckUpgrade: post<Answer<{ upgrade: number; new_version_info?: Record<string, unknown> } | undefined>>(
    '/student/student/check_upgrade',
  ),
}
