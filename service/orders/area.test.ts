import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startService } from '../core/service'
import { orders } from './area'

test('an order is paid once, by its own student and at its own price', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-orders-'))
  const service = await startService({ folder, areas: [orders] })
  onTestFinished(async () => {
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  })
  const { sessions, areas } = service.control
  const token = sessions.start(7)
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

  const payment = (await send('payment/createAlipay', { orderNo, price: 0.01 })).data
  expect(payment.outTradeNo).not.toBe(orderNo)
  expect(await complete(payment.outTradeNo!)).toBe(false)
  expect(await (await fetch(payment.qrCode!)).text()).toContain('1990元')
  expect(await complete(payment.outTradeNo!)).toBe(true)
  expect((await send('payment/createWechatPay', { orderNo })).code).toBe(1)

  const list = async (status: number) => (await send('order/getUserOrders', { status, userId: 7 })).data
  expect([await list(1), await list(2)]).toMatchObject([
    { count: 0, list: [] },
    { count: 1, list: [{ orderNo, status: 2, payment: 6 }] },
  ])
})
