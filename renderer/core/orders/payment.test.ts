/*
 * Drives `usePayment` on fake timers against spies that stand for the payment service. The poll
 * lives in the module and not in the composable, so it outlasts a stopped scope and reports
 * through `$EventBus`; several tests rest on that difference.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import type { OrderRecord } from '#common/school/order'
import { $Ajax } from '../api/ajax'
import { $EventBus } from '../event-bus'
import { toast } from '../feedback/toast'
import { usePayment } from './payment'

const minute = 60_000
/**
 * Holds just the fields that `pay` reads, hence the cast.
 */
const order = (id: number) => ({ id, orderNo: `order-${id}`, requiredAmount: 10 }) as OrderRecord

/** A payment service: each request gives a new number, and those in `paid` are paid. */
function setUp() {
  // Tests add a number here to let its money arrive; `asked` records which numbers the poll has
  // asked about.
  const paid = new Set<string>()
  const asked: unknown[] = []
  let number = 0
  const begin = async () => {
    const orderNo = `payment-${++number}`
    return { code: 0 as const, data: { orderNo, qrcodeUrl: `pay:${orderNo}` } }
  }
  const wechat = vi.spyOn($Ajax, 'createWechatPay').mockImplementation(begin)
  vi.spyOn($Ajax, 'existOrderComplete').mockImplementation(async given => {
    const { orderNo } = (given as { params: { orderNo: string } }).params
    asked.push(orderNo)
    return { code: 0, data: paid.has(orderNo) }
  })
  const shown = ref<OrderRecord | undefined>(order(1))
  const agreed = ref(true)
  const done = vi.fn()
  const scope = effectScope()
  // Stopping the scope stands for the panel going away: it runs the `onScopeDispose` callbacks of
  // `usePayment`.
  const payment = scope.run(() => usePayment(shown, agreed, done))!
  return { paid, asked, wechat, shown, agreed, done, scope, payment }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('the poll follows the payment at hand, and tells once', async () => {
  const { paid, asked, shown, done, scope, payment } = setUp()
  await payment.pay(true)
  // The second payment clears the interval of the first, so after one interval of 3 s only
  // 'payment-2' has been asked about.
  await payment.pay(true)
  await vi.advanceTimersByTimeAsync(3000)
  expect(asked).toEqual(['payment-2'])
  paid.add('payment-2')
  // Time for three polls. The first sees the money, clears the interval and emits `orderPaid`, so
  // `done` is called once and not three times.
  await vi.advanceTimersByTimeAsync(9000)
  expect([done.mock.calls.length, payment.payUrl.value]).toEqual([1, ''])

  shown.value = order(2)
  await payment.pay(true)
  expect(payment.payUrl.value).toBe('pay:payment-3')
  scope.stop()
})

test('whoever gets no answer about the money does not ask more and more', async () => {
  const { payment, scope } = setUp()
  let answer = (_reply: { code: 0; data: boolean }) => {}
  const ask = vi.spyOn($Ajax, 'existOrderComplete')
  // Only the first ask hangs; later ones fall back to the implementation from `setUp`. While it
  // hangs, the ten ticks of 30 s pass without a further request.
  ask.mockReturnValueOnce(new Promise(done => (answer = done)))
  await payment.pay(true)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(ask).toHaveBeenCalledOnce()
  answer({ code: 0, data: false })
  await vi.advanceTimersByTimeAsync(3000)
  expect(ask).toHaveBeenCalledTimes(2)
  scope.stop()
})

test('a payment is noticed after its panel has gone, until the student leaves or has given it up', async () => {
  const { paid, done, scope, payment } = setUp()
  const told = vi.fn()
  onTestFinished($EventBus.on('orderPaid', told))
  await payment.pay(true)
  // Takes the composable's own listener off the bus, so `done` stays at 0 calls, while `told`,
  // registered on the bus itself, still hears of the money.
  scope.stop()
  // An hour is within the longest wait of two, so the poll must still be at work.
  await vi.advanceTimersByTimeAsync(60 * minute)
  paid.add('payment-1')
  await vi.advanceTimersByTimeAsync(9000)
  expect([told.mock.calls.length, done.mock.calls.length]).toEqual([1, 0])

  // Two ways to end the waiting: one minute more than the two hours, and the arrival at a login
  // page.
  for (const end of [
    () => vi.advanceTimersByTimeAsync(121 * minute),
    async () => $EventBus.emit('pageShown', { login: true }),
  ]) {
    const next = setUp()
    await next.payment.pay(true)
    next.scope.stop()
    await vi.advanceTimersByTimeAsync(3000)
    expect(next.asked).toEqual(['payment-1'])
    await end()
    // Forgets what was asked before the end, which in the case of 121 minutes is a lot. Whatever
    // shows up after this comes from a poll that should have stopped.
    next.asked.length = 0
    await vi.advanceTimersByTimeAsync(9000)
    expect(next.asked).toEqual([])
  }
  // The bus outlives the test, so the arrival at a login page is followed by one at another page.
  $EventBus.emit('pageShown', { login: false })
})

test('a request that fails takes the old code away and says so; without consent there is none', async () => {
  const { wechat, agreed, payment } = setUp()
  await payment.pay(true)
  // The old code is gone because `pay` empties `payUrl` before it sends the request; the toast
  // takes its text from the `error` of this reply.
  wechat.mockRejectedValueOnce({ status: 200, data: { code: 1, error: '这个订单不需要支付' } })
  await payment.pay(true)
  expect([payment.payUrl.value, toast.msg]).toEqual(['', '这个订单不需要支付'])
  agreed.value = false
  await payment.pay(true)
  // Three presses have followed, but two requests: without consent `pay` returns before it reaches
  // the service.
  expect(wechat).toHaveBeenCalledTimes(2)
})

test('who chooses the other way while a code is on its way gets the other code', async () => {
  const { payment } = setUp()
  vi.spyOn($Ajax, 'createAlipay').mockResolvedValue({ code: 0, data: { outTradeNo: 'a', qrCode: 'alipay' } })
  // The second call finds the first one loading, so it only notes the choice and returns. When the
  // WeChat reply comes, `pay` sees that the choice has changed, drops that code and calls itself
  // for Alipay. The first promise covers this too, so `Promise.all` waits for the final state.
  await Promise.all([payment.pay(true), payment.pay(false)])
  expect([payment.isWechatPay.value, payment.payUrl.value]).toEqual([false, 'alipay'])
})
