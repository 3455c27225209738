import { randomInt } from 'node:crypto'
import { parseTime } from '#common/clock'
import { type LessonHours, type OrderRecord, OrderStatus } from '#common/school/order'
import { format } from '#common/time-text'
import { firstStudent } from '../core/first-student'
import type { Store } from '../core/store'

export const channels = { wechat: 4, alipay: 6 } as const

export interface Order extends OrderRecord {
  student: number
  lessons: number
  /** Lesson hours that have been held already. */
  used: number
  /** Numbers of the payments that were begun for it, each with the channel it goes through. */
  payments: Record<string, number>
}

export type NewOrder = Partial<Omit<Order, 'id' | 'student' | 'payments'>> & { name: string }

/** A payment that was begun: whoever opens the address pays it. */
export interface BegunPayment {
  number: string
  address: string
  order: Order
}

const table = 'orders'
const day = 24 * 60 * 60_000

export class Orders {
  readonly #records: Order[]
  readonly #listeners: ((payment: BegunPayment) => void)[] = []

  constructor(
    readonly store: Store,
    readonly now: () => number,
  ) {
    const stored = store.table<{ list: Order[] }>(table, () => ({ list: [] }))
    this.#records = stored.list
    if (!stored.list.length) this.#addFirst()
  }

  /** The newest come first. Who hasn't paid within the day is offered the same anew. */
  of(student: number): Order[] {
    const own = this.#records.filter(order => order.student === student).reverse()
    for (const order of own) {
      if (order.status !== OrderStatus.waiting || this.now() < parseTime(order.createTime) + day) continue
      order.createTime = this.#time()
      this.store.changed(table)
    }
    return own
  }

  /** By its own number, or by that of a payment. */
  find(number: string): Order | undefined {
    return this.#records.find(order => order.orderNo === number || Object.hasOwn(order.payments, number))
  }

  add(student: number, fields: NewOrder): Order {
    const requiredAmount = fields.requiredAmount ?? 1000
    const order: Order = {
      id: this.#records.length + 1,
      student,
      orderNo: this.#number(),
      class: 24,
      lessons: 0,
      used: 0,
      requiredAmount,
      bill: requiredAmount,
      payment: 0,
      paymentTime: '',
      createTime: this.#time(),
      status: OrderStatus.waiting,
      ...fields,
      payments: {},
    }
    this.#records.push(order)
    this.store.changed(table)
    return order
  }

  /** Every try has a number of its own, as with the real payment services. */
  begin(order: Order, channel: number, service: string): BegunPayment {
    const number = this.#number()
    order.payments[number] = channel
    this.store.changed(table)
    const payment = { number, address: `${service}/pay/${number}`, order }
    for (const listener of this.#listeners) listener(payment)
    return payment
  }

  pay(number: string): Order | undefined {
    const order = this.find(number)
    if (order?.status !== OrderStatus.waiting) return order
    order.status = OrderStatus.paid
    order.payment = order.payments[number] ?? channels.wechat
    order.paymentTime = this.#time()
    this.store.changed(table)
    return order
  }

  onBegun(listener: (payment: BegunPayment) => void): void {
    this.#listeners.push(listener)
  }

  #time(at = this.now()): string {
    return format(at, 'yyyy-MM-dd hh:mm:ss')
  }

  #number(at = this.now()): string {
    return `${format(at, 'yyyyMMddhhmmss')}${randomInt(100_000, 1_000_000)}`
  }

  /** The first student has bought a course before its first lesson, and has another one to try a payment with. */
  #addFirst(): void {
    const bought = this.now() - 30 * day
    const paid = {
      orderNo: this.#number(bought),
      status: OrderStatus.paid,
      payment: channels.wechat,
      createTime: this.#time(bought),
      paymentTime: this.#time(bought),
    }
    const gifts = [{ name: '塔沃米优书包', quantity: 1 }]
    this.add(firstStudent, {
      name: '图形编程启蒙',
      class: 24,
      lessons: 2,
      used: 3,
      gifts,
      requiredAmount: 1990,
      ...paid,
    })
    this.add(firstStudent, { name: '图形编程进阶', class: 48, lessons: 4, requiredAmount: 3980 })
  }
}

/** Those that are paid for count, with what was given along. */
export function lessonHours(orders: Order[]): LessonHours {
  const paid = orders.filter(({ status }) => status === OrderStatus.paid)
  const sum = (hours: (order: Order) => number) => paid.reduce((total, order) => total + hours(order), 0)
  const bought = sum(order => order.class)
  const give = sum(order => order.lessons)
  return { bought, give, total: bought + give, remain: bought + give - sum(order => order.used) }
}
