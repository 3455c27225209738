/*
 * Tests the orders through a running service, both by its control and by its HTTP routes.
 * `started` gives each test a service and a folder of its own and clears them away when the test
 * ends, whether it passed or not. The clock is moved through the control, so nothing has to wait.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { parseTime } from '#common/clock'
import { firstStudent } from '../core/first-student'
import { startService } from '../core/service'
import { lessons } from '../lessons/area'
import { orders } from './area'

const day = 24 * 60 * 60_000

async function started(areas = [orders]) {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-orders-'))
  const service = await startService({ folder, areas })
  onTestFinished(async () => {
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  })
  return service
}

test('the first student has paid before the first lesson, and can always try a payment in time', async () => {
  const { control } = await started([orders, lessons])
  const [waiting, paid] = control.areas.orders.of(firstStudent)
  const held = control.areas.lessons.tables.lessons.map(({ start }) => start)
  // Compared with the earliest start of all lessons, so the payment lies before every one of them.
  expect(parseTime(paid!.paymentTime)).toBeLessThan(Math.min(...held))
  const booked = control.areas.lessons.tables.series.map(({ title }) => title)
  expect(booked).toContain(paid!.name)
  expect(booked).not.toContain(waiting!.name)

  // Reads the order anew at each call, because its time of creation may move with the clock.
  const deadline = () => parseTime(control.areas.orders.of(firstStudent)[0]!.createTime) + day
  const first = deadline()
  // Half a day is within the deadline, so it must stay where it was. Three days are past it, so
  // the order must have been given a later time, and the count of two shows that none was added
  // for it.
  control.setClockOffset(day / 2)
  expect(deadline()).toBe(first)
  control.setClockOffset(3 * day)
  expect(deadline()).toBeGreaterThan(control.now())
  expect(control.areas.orders.of(firstStudent)).toHaveLength(2)
})

test('an order is paid once, by its own student and at its own price', async () => {
  const service = await started()
  const { sessions, areas } = service.control
  const token = sessions.start(7)
  // `fields` comes after the token, so a test can put another student's token in its place.
  const send = async (path: string, fields: object) => {
    const reply = await fetch(`${service.origin}/v1/nest-server/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token, ...fields }),
    })
    return (await reply.json()) as { code: number; data: Record<string, never> }
  }
  const complete = async (orderNo: string) => {
    const query = new URLSearchParams({ orderNo, token })
    const reply = await fetch(`${service.origin}/v1/nest-server/order/existOrderComplete?${query}`)
    return ((await reply.json()) as { data: boolean }).data
  }
  const { orderNo } = areas.orders.add(7, { name: '图形编程', requiredAmount: 1990 })
  const foreign = sessions.start(8)
  expect((await send('payment/createWechatPay', { orderNo, token: foreign })).code).toBe(1)

  // The price sent here must have no effect: the payment page below still names 1990.
  const payment = (await send('payment/createAlipay', { orderNo, price: 0.01 })).data
  expect(payment.outTradeNo).not.toBe(orderNo)
  expect(await complete(payment.outTradeNo!)).toBe(false)
  // Opening the address is what pays; the same question is answered with false before it and with
  // true after it.
  expect(await (await fetch(payment.qrCode!)).text()).toContain('1990元')
  expect(await complete(payment.outTradeNo!)).toBe(true)
  expect((await send('payment/createWechatPay', { orderNo })).code).toBe(1)

  const list = async (status: number) => (await send('order/getUserOrders', { status, userId: 7 })).data
  expect([await list(1), await list(2)]).toMatchObject([
    { count: 0, list: [] },
    { count: 1, list: [{ orderNo, status: 2, payment: 6 }] },
  ])
})
