/** What an SMS code is for. The service knows the numbers; the names are ours. */
export const SmsType = {
  invalid: 0,
  signUp: 1,
  resetPassword: 2,
  login: 3,
  trialCourse: 4,
  hybridLogin: 5,
  seriesTrial: 6,
  seriesPurchase: 7,
  seriesGroup: 8,
  operation: 9,
  attendSchedule: 10,
  firstBooking: 11,
  laterBooking: 12,
  trialCourseWithoutLogin: 13,
  shopPurchase: 14,
  shopShipment: 15,
} as const
