import { ok, ServiceError } from '../core/replies'
import type { Area } from '../core/service'

declare module '../core/control' {
  interface AreaControls {
    /** Reward stars of every student, by id. */
    stars: Record<string, { left: number; all: number }>
  }
}

/** Stars for each kind of reward; kinds not named here give one. */
const grants: Record<number, number> = {
  1: 3,
  2: 2,
  3: 2,
  4: 2,
  5: 5,
  6: 10,
  7: 15,
  8: 20,
  9: 10,
  11: 15,
  12: 2,
}

export const stars: Area = {
  name: 'stars',
  register({ app, store, control, sessions, student }) {
    const table = store.table<Record<string, { left: number; all: number }>>('stars', () => ({}))
    control.areas.stars = table
    const of = (id: number) => (table[id] ??= { left: 0, all: 0 })

    app.post('/integrals/student/getIntegralsInfo', async request => {
      const { left, all } = of(student(request))
      return ok({ user_integrals: left, user_all_integrals: all })
    })

    for (const path of ['/integrals/student/giveIntegrals', '/integrals/student/integrals/bestowal'])
      app.post(path, async request => {
        const id = student(request)
        const number = grants[Number((request.body as { role_type?: unknown }).role_type)] ?? 1
        const own = of(id)
        own.left += number
        own.all += number
        store.changed('stars')
        return ok({ give_integrals_num: number })
      })

    app.get('/gift/giftExchange', async (request, reply) => {
      const id = sessions.studentOf((request.query as { oldToken?: string }).oldToken ?? '')
      if (id === undefined) throw new ServiceError(401, '登录已失效，请重新登录')
      const own = of(id)
      reply.type('text/html; charset=utf-8')
      return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><title>积分商城</title>
<body style="font:18px/1.8 sans-serif;text-align:center;padding-top:12vh;color:#3a3f5c;background:#fffaf0">
<p style="font-size:64px;margin:0">⭐</p><p>你有 <b style="color:#ff8a3c;font-size:32px">${own.left}</b> 颗米优星</p>
<p>礼物正在路上，敬请期待！</p></body></html>`
    })
  },
}
