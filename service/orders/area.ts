/*
 * Serves a student's orders: listing them, beginning a payment, asking whether it is done, and the
 * banners above them. The records are in one `Orders`, which the control shares, so a test sees
 * and changes the same orders as the routes. A payment begins with `begin`, which returns a number
 * and an address; opening that address pays, and the page learns of it by asking
 * `existOrderComplete`.
 */
import type { FastifyRequest } from 'fastify'
import { OrderStatus } from '#common/school/order'
import { ok, refusal, ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { drawBanner } from './banners'
import { channels, lessonHours, type Order, Orders } from './orders'

declare module '../core/control' {
  interface AreaControls {
    orders: Orders
  }
}

/**
 * `userId` is left unknown because it is only compared, after being turned into a number.
 */
interface ListRequest {
  pageIndex?: number
  pageSize?: number
  status?: number
  userId?: unknown
}

/** Courses that a student has bought or has still to pay for. */
export const orders: Area = {
  name: 'orders',
  register({ app, store, control, now, student }) {
    const records = new Orders(store, now)
    control.areas.orders = records

    /** Only the student's own, and only for one who says who it is. */
    function ownOrders(request: FastifyRequest, userId: unknown): Order[] {
      // The login decides whose orders are read; the `userId` sent along must merely agree. Both
      // `7` and `'7'` fit student 7, while a missing one becomes NaN and is refused.
      const id = student(request)
      if (Number(userId) !== id) throw new ServiceError(400, '没有找到这个学生')
      return records.of(id)
    }

    app.post<{ Body: ListRequest }>('/nest-server/order/getUserOrders', async request => {
      const { pageIndex = 1, pageSize = 10, status, userId } = request.body
      // Knows only two lists: waiting orders, and all others for any other status or none.
      const waiting = Number(status) === OrderStatus.waiting
      const all = ownOrders(request, userId).filter(
        order => (order.status === OrderStatus.waiting) === waiting,
      )
      // Pages count from 1: page 2 with 10 to a page takes the orders at 10 to 19. The count
      // returned is that of all pages together, and the payments are left out of each order.
      const start = (pageIndex - 1) * pageSize
      const list = all.slice(start, start + pageSize)
      return ok({ list: list.map(({ payments: _, ...order }) => order), count: all.length })
    })

    app.get<{ Querystring: { userId?: string } }>('/scratch-server/student/classes', async request => {
      return lessonHours(ownOrders(request, request.query.userId))
    })

    // The amount is the order's own, whatever a request says.
    function begin(request: FastifyRequest, channel: number) {
      const order = records.find(String((request.body as { orderNo?: unknown }).orderNo))
      // Another student's order gets the same answer as one that does not exist.
      if (!order || order.student !== student(request)) throw refusal(1, '没有找到这个订单')
      if (order.status !== OrderStatus.waiting) throw refusal(1, '这个订单不需要支付')
      return records.begin(order, channel, `http://${request.headers.host}`)
    }

    app.post('/nest-server/payment/createWechatPay', async request => {
      const { number, address } = begin(request, channels.wechat)
      return ok({ orderNo: number, qrcodeUrl: address })
    })

    // Differs from the other payment route only in the channel and in the names under which number
    // and address are returned.
    app.post('/nest-server/payment/createAlipay', async request => {
      const { number, address } = begin(request, channels.alipay)
      return ok({ outTradeNo: number, qrCode: address })
    })

    app.get<{ Querystring: { orderNo?: string } }>('/nest-server/order/existOrderComplete', async request => {
      const order = records.find(request.query.orderNo ?? '')
      // Without an order the left side is undefined and equals no student's id, so an unknown
      // number gives false and not an error.
      return ok(order?.student === student(request) && order.status === OrderStatus.paid)
    })

    // Stands for the payment services: a phone that scans the picture opens this address.
    app.get<{ Params: { number: string } }>('/pay/:number', async (request, reply) => {
      // A number that leads to no order gives the 404 page below.
      const order = records.pay(request.params.number)
      const text = order ? `支付成功：${order.name}，${order.requiredAmount}元` : '没有找到这个订单'
      return reply
        .code(order ? 200 : 404)
        .type('text/html; charset=utf-8')
        .send(
          `<!doctype html><html lang="zh-CN"><meta name="viewport" content="width=device-width"><title>支付</title><p style="font:20px/2 sans-serif;text-align:center;margin-top:20vh">${text}</p></html>`,
        )
    })

    app.get('/nest-server/market/getBanners', async request => {
      const coverUrl = (id: number) => `http://${request.headers.host}/orders/banners/${id}`
      return ok([1, 2].map(id => ({ id, coverUrl: coverUrl(id) })))
    })
    app.get<{ Params: { id: string } }>('/orders/banners/:id', async (request, reply) =>
      reply.type('image/svg+xml').send(drawBanner(Number(request.params.id))),
    )
  },
}
