import { ok, ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { type CourseStars, details, endsLesson, starsFor } from './course-stars'
import { shopPage } from './shop-page'
import { registerWorkCodes } from './work-codes'

declare module '../core/control' {
  interface AreaControls {
    /** Reward stars of every student, by id. */
    stars: Record<string, { left: number; all: number }>
    /** The teacher rewards a student for something in a course. Answers the number of stars. @param kind of the reward */
    grantStars(student: number, course: number, kind: number, number?: number): number
  }
}

declare module '../core/shared-records' {
  interface SharedRecords {
    /** Stars for a homework: they belong to the course that gives it. */
    homeworkStars: { homework: unknown }
  }
}

export const stars: Area = {
  name: 'stars',
  register(context) {
    const { app, store, control, fields, sessions, student } = context
    const table = store.table<Record<string, { left: number; all: number }>>('stars', () => ({}))
    const courses = store.table<CourseStars>('course-stars', () => ({}))
    /** Stars that requests have brought, by student and id of the request. */
    const granted = store.table<Record<string, number>>('granted-stars', () => ({}))
    control.areas.stars = table
    const of = (id: number) => (table[id] ??= { left: 0, all: 0 })

    app.post('/integrals/student/getIntegralsInfo', async request => {
      const { left, all } = of(student(request))
      return ok({ user_integrals: left, user_all_integrals: all })
    })

    function give(id: number, number: number): void {
      const own = of(id)
      own.left += number
      own.all += number
      store.changed('stars')
    }

    function grant(id: number, course: number, kind: number, number = starsFor(kind)): number {
      give(id, number)
      const byKind = ((courses[id] ??= {})[course] ??= {})
      byKind[kind] = (byKind[kind] ?? 0) + number
      store.changed('course-stars')
      const integrals = Object.values(byKind).reduce((sum, stars) => sum + stars)
      const integralsSkip = endsLesson(kind) ? number : 0
      // A service may have no live classes.
      control.areas.liveClass?.reward(course, { id, integrals, roleType: kind, integralsSkip })
      return number
    }
    control.areas.grantStars = grant
    registerWorkCodes(context, give)

    const courseOf = (homework: unknown) =>
      (fields.of('homeworkStars', { homework }) as { course?: number }).course ?? 0

    interface Wish {
      role_type?: unknown
      course_id?: unknown
      /** Of a homework. */
      relation_id?: unknown
      /** Who has lost the answer asks again with the same. */
      request_id?: unknown
    }
    for (const path of ['/integrals/student/giveIntegrals', '/integrals/student/integrals/bestowal'])
      app.post<{ Body: Wish }>(path, async request => {
        const { role_type, course_id, relation_id, request_id } = request.body
        const id = student(request)
        const course = Number(course_id) || courseOf(relation_id)
        const bring = () => grant(id, course, Number(role_type) || 0)
        const number = request_id ? (granted[`${id} ${request_id}`] ??= bring()) : bring()
        store.changed('granted-stars')
        return ok({ give_integrals_num: number })
      })
    app.get<{ Querystring: { course_id?: string } }>('/integrals/student/course_integrals', async request =>
      ok({ details: details(courses[student(request)]?.[request.query.course_id ?? '']) }),
    )

    app.get('/gift/giftExchange', async (request, reply) => {
      const id = sessions.studentOf((request.query as { oldToken?: string }).oldToken ?? '')
      if (id === undefined) throw new ServiceError(401, '登录已失效，请重新登录')
      const own = of(id)
      reply.type('text/html; charset=utf-8')
      return shopPage(own.left)
    })
  },
}
