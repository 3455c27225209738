/** An order. Spelled so by the service, as are the lesson hours. */
export interface OrderRecord {
  id: number
  /** Each payment that is begun gives the order a new one. */
  orderNo: string
  name: string
  /** Lesson hours bought, and given free. */
  class: number
  lessons?: number
  gifts?: { name: string; quantity: number }[] | null
  /** What has to be paid, and what the order page shows, in yuan. */
  requiredAmount: number
  bill: number
  payment: number
  paymentTime: string
  createTime: string
  status: number
}

/** The lesson hours that a student has bought, and what is left of them. */
export interface LessonHours {
  bought: number
  give: number
  total: number
  remain?: number
}

export const OrderStatus = { waiting: 1, paid: 2, refunded: 5, completed: 10 } as const
