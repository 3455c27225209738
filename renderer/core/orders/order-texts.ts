/*
 * Turns the numbers of an order record into texts and a payment brand; a number without an entry
 * gives an empty text or undefined.
 */
import { type OrderRecord, OrderStatus } from '#common/school/order'

const statusTexts: Record<number, string> = {
  [OrderStatus.paid]: '已支付',
  [OrderStatus.refunded]: '已退款',
  [OrderStatus.completed]: '已完成（课时消耗完成）',
}

export function statusText({ status }: OrderRecord): string {
  return statusTexts[status] ?? ''
}

/**
 * The position is the `payment` number, so entries can't be reordered: 6 gives '支付宝'.
 */
const channels = [
  '',
  '微信扫码',
  '免费',
  '其它支付',
  '微信',
  '微博',
  '支付宝',
  '花呗分期',
  '活动赠送',
] as const

export function channelName({ payment }: OrderRecord): string {
  return channels[payment] ?? ''
}

export function channelBrand({ payment }: OrderRecord): 'wechat' | 'alipay' | undefined {
  if (payment === 1 || payment === 4) return 'wechat'
  return payment === 6 || payment === 7 ? 'alipay' : undefined
}
