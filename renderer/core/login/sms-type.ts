/** What an SMS code is for. The numbers are part of the service's protocol. */
export const SmsType = {
  Sms_TYPE_INVALID: 0,
  Sms_SIGN_UP: 1,
  Sms_RESET_PASSWORD: 2,
  Sms_LOGIN: 3,
  Sms_TRIAL_COURSE_APPLY: 4,
  Sms_HYBRID_LOGIN: 5,
  Sms_SERIES_TRIAL: 6,
  Sms_SERIES_BUY: 7,
  Sms_SERIES_GROUP: 8,
  Sms_OPERATION: 9,
  Sms_ATTEND_SCHEDULE: 10,
  Sms_FIRST_BOOK: 11,
  Sms_REBOOK: 12,
  Sms_TRIAL_COURSE_APPLY_NO_LOGIN: 13,
  Sms_Mall_Purchase_Goods: 14,
  Sms_Mall_Shipped: 15,
} as const
