import { onScopeDispose, type Ref, ref } from 'vue'
import { parseTime } from '#common/clock'
import { failureText } from '#common/failure-text'
import type { OrderRecord } from '#common/school/order'
import { format } from '#common/time-text'
import { $Ajax } from '../api/ajax'
import { $message } from '../feedback/toast'

const pollInterval = 3000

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

/**
 * Pays the order at hand, once the student has agreed, and asks until the service has seen the money. Ends with the
 * component that uses it.
 */
export function usePayment(
  order: Ref<OrderRecord | undefined>,
  agreed: Ref<boolean>,
  paid: () => void,
): Payment {
  const isWechatPay = ref<boolean | null>(null)
  const payUrl = ref('')
  const isLoading = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined
  /** Id of the order whose payment is waited for. */
  let awaited: number | undefined
  let ended = false

  function stop(): void {
    clearInterval(timer)
    awaited = undefined
  }
  onScopeDispose(() => {
    ended = true
    stop()
  })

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
    checkOrderComplete(id)
  }

  function checkOrderComplete(id: number): void {
    stop()
    awaited = id
    timer = setInterval(async () => {
      if (order.value?.id !== id) return
      const params = { orderNo: order.value.orderNo }
      const complete = await $Ajax.existOrderComplete({ params }).then(
        ({ data }) => data,
        () => false,
      )
      if (!complete || awaited !== id) return
      stop()
      payUrl.value = ''
      paid()
    }, pollInterval)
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
