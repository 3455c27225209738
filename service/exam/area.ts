/*
 * Gives every student the same paper, draws the pictures that its questions name, and stores the
 * answers handed in. Nothing is marked here.
 */
import type { ExamForm } from '#common/school/exam'
import { ok, refusal } from '../core/replies'
import type { Area } from '../core/service'
import { drawQuestionPicture } from '../lessons/question-pictures'
import { paper } from './paper'

declare module '../core/control' {
  interface AreaControls {
    /** What students have handed in, oldest first. */
    exams: (ExamForm & { student: number })[]
  }
}

/** The final exam: a paper for everybody, and each student's answers. */
export const exam: Area = {
  name: 'exam',
  register({ app, control, store, student }) {
    const exams = store.table<(ExamForm & { student: number })[]>('exams', () => [])
    control.areas.exams = exams

    app.get('/exam/Api/quesstion.json', async () => paper)
    app.get<{ Params: { name: string } }>('/exam/Assets/:name', async (request, reply) => {
      // The picture is drawn from its name, with no file behind it; a name that yields none is
      // answered with 404.
      const picture = drawQuestionPicture(request.params.name)
      return picture ? reply.type('image/svg+xml').send(picture) : reply.code(404).send()
    })
    app.post<{ Body: ExamForm }>('/student/student/examination/commit', async request => {
      const { study_schedule_id, items } = request.body
      // The paper has nine questions, so eight items are refused, and so is a form without items,
      // whose length is undefined.
      if (items?.length !== paper.length) throw refusal(400, '试卷还没有答完')
      exams.push({ student: student(request), study_schedule_id, items })
      store.changed('exams')
      return ok({})
    })
  },
}
