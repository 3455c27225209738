import { onScopeDispose, type Ref, ref } from 'vue'
import { parseTime } from '#common/clock'
import { failureText } from '#common/failure-text'
import type { OrderRecord } from '#common/school/order'
import { format } from '#common/time-text'
import { $Ajax } from '../api/ajax'
import { $EventBus } from '../event-bus'
import { studentStay } from '../feedback/student-stay'
import { $message } from '../feedback/toast'

const pollInterval = 3000
/** Who hasn't paid by then has given it up. */
const longestWait = 2 * 60 * 60_000

const day = 24 * 60 * 60_000

/** Until then the order can be paid. */
export function paymentDeadline({ createTime }: OrderRecord): string {
  return format(parseTime(createTime) + day, 'yyyy-MM-dd hh:mm:ss')
}

interface Payment {
  /** True for WeChat, false for Alipay, null before the first request. */
  isWechatPay: Ref<boolean | null>
  /** What the picture to scan says; empty while there is none. */
  payUrl: Ref<string>
  isLoading: Ref<boolean>
  pay(wechat: boolean): Promise<void>
}

/** Waits for the money of the payment that was begun last. */
let poll: ReturnType<typeof setInterval> | undefined

/** Asks until the service has seen the money, or the student leaves: a phone may pay long after the panel has gone. */
function awaitMoney(orderNo: string): void {
  clearInterval(poll)
  const stay = studentStay()
  const began = performance.now()
  let asks = false
  const own = setInterval(async () => {
    if (stay.aborted || performance.now() - began > longestWait) return clearInterval(own)
    // On a slow line a lesson may need the connections.
    if (asks) return
    asks = true
    const complete = await $Ajax.existOrderComplete({ params: { orderNo } }).then(
      ({ data }) => data,
      () => false,
    )
    asks = false
    if (!complete || own !== poll || stay.aborted) return
    clearInterval(own)
    poll = undefined
    $EventBus.emit('orderPaid')
  }, pollInterval)
  poll = own
}

/** Pays the order at hand, once the student has agreed. */
export function usePayment(
  order: Ref<OrderRecord | undefined>,
  agreed: Ref<boolean>,
  paid: () => void,
): Payment {
  const isWechatPay = ref<boolean | null>(null)
  const payUrl = ref('')
  const isLoading = ref(false)
  let ended = false
  onScopeDispose(() => {
    ended = true
  })
  onScopeDispose(
    $EventBus.on('orderPaid', () => {
      payUrl.value = ''
      paid()
    }),
  )

  async function pay(wechat: boolean): Promise<void> {
    const paying = order.value
    if (!agreed.value || !paying || ended) return
    isWechatPay.value = wechat
    // What is chosen meanwhile comes after this one.
    if (isLoading.value) return
    isLoading.value = true
    payUrl.value = ''
    const { id, orderNo, requiredAmount: price } = paying
    const begun = await (wechat ? wechatPay : alipay)({ orderNo, price }).catch(failure => {
      if (!ended) $message.error(failureText(failure))
    })
    isLoading.value = false
    // The list may have been loaded again meanwhile, with another order on top.
    if (order.value?.id !== id || isWechatPay.value !== wechat) return pay(isWechatPay.value === true)
    if (!begun || ended) return
    order.value.orderNo = begun.orderNo
    payUrl.value = begun.text
    awaitMoney(begun.orderNo)
  }

  return { isWechatPay, payUrl, isLoading, pay }
}

interface PaymentRequest {
  orderNo: string
  price: number
}

async function wechatPay(request: PaymentRequest) {
  const { data } = await $Ajax.createWechatPay({ ...request })
  return { orderNo: data.orderNo, text: data.qrcodeUrl }
}

async function alipay(request: PaymentRequest) {
  const { data } = await $Ajax.createAlipay({ alipayEnum: 3, ...request })
  return { orderNo: data.outTradeNo, text: data.qrCode }
}
