import type { Homework } from '#common/school/work'
import { ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { firstHomeworks } from './first-homeworks'

export type HomeworkRecord = Homework & { id: number }

declare module '../core/control' {
  interface AreaControls {
    /** What teachers give their students to do after class. */
    homework: HomeworkRecord[]
  }
}

export const homework: Area = {
  name: 'homework',
  register({ app, store, control, student }) {
    const table = store.table<HomeworkRecord[]>('homework', firstHomeworks)
    control.areas.homework = table

    for (const base of ['/scratch-server/student', '/student'])
      app.get<{ Params: { id: string } }>(`${base}/homeworks/:id`, async request => {
        student(request)
        const found = table.find(({ id }) => id === Number(request.params.id))
        if (!found) throw new ServiceError(404, '没有找到这份作业')
        // What the service has of its own is at its own address.
        const own = (_: string, value: unknown) =>
          typeof value === 'string' && value.startsWith('/')
            ? `http://${request.headers.host}${value}`
            : value
        return { homework: JSON.parse(JSON.stringify(found), own) }
      })
  },
}
