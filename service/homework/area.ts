/*
 * Keeps tasks, corrections and reports in one stored table and brings them to students in two
 * ways. Through fields it adds to records that other areas send: the homeworks of a course, the
 * task behind a work, the corrections and report of a lesson. Its own routes answer with a single
 * task, correction or report. For the last two it collects the lesson and the work with fields.of,
 * so it needs no table of another area. New corrections and reports enter through the control
 * object.
 */
import type { CorrectionReport, CourseReport } from '#common/school/after-class'
import type { CourseHomework } from '#common/school/lesson'
import type { Homework } from '#common/school/work'
import { ServiceError, withOrigin } from '../core/replies'
import type { Area } from '../core/service'
import { zonedTime } from '../lessons/timetable'
import { type HomeworkControl, homeworkControl } from './control'
import { firstTasks } from './first-tasks'
import type { AboutMarked, AfterClassTables } from './records'

declare module '../core/control' {
  interface AreaControls {
    homework: HomeworkControl
  }
}

declare module '../core/shared-records' {
  interface SharedRecords {
    /** A correction or a report: whose it is, and what it is about. */
    marked: { student: number; lesson?: number; homework?: number; work?: number | undefined }
  }
}

/** What comes after a lesson: homework, how it was marked, and the lesson's report. */
export const homework: Area = {
  name: 'homework',
  register({ app, store, control, fields, now, student }) {
    const tables = store.table<AfterClassTables>('after-class', () => ({
      tasks: firstTasks(),
      corrections: [],
      reports: [],
      nextId: 6001,
    }))
    // Who has started the service before has the tasks of that time.
    const given = firstTasks()
    // For an id in both lists the present task wins and the stored one is dropped; stored tasks
    // with other ids, such as one given to a class, follow after the present ones.
    const ids = new Set(given.map(({ id }) => id))
    // The list is replaced inside the same table object, which the store writes and the functions
    // below read. They must go through tables.tasks each time: a list remembered from before this
    // line would be out of date.
    tables.tasks = [...given, ...tables.tasks.filter(({ id }) => !ids.has(id))]
    control.areas.homework = homeworkControl(tables, now, () => store.changed('after-class'))

    fields.add('course', course => {
      const given = tables.tasks.filter(task => task.course === course.id)
      // A course without tasks gets no homeworks at all, not an empty list.
      if (!given.length) return
      // Empty name, cover and video are left out of the answer instead of being sent as empty
      // values.
      const homeworks = given.map(
        ({ id, name, scratch_url, cover_url, video_url }): CourseHomework => ({
          id,
          ...(name && { name }),
          scratch_url,
          ...(cover_url && { cover_url }),
          ...(video_url && { video_url }),
        }),
      )
      return { homeworks }
    })

    // The id is made a number before the search, as ids are compared strictly. For an unknown
    // homework the course is undefined.
    fields.add('homeworkStars', ({ homework }) => ({
      course: tables.tasks.find(({ id }) => id === Number(homework))?.course,
    }))

    fields.add('work', ({ homework_id }) => {
      const task = tables.tasks.find(({ id }) => id === homework_id)
      return task && { homework: { op_intro: task.op_intro, description: task.description } }
    })

    // Corrections carry no lesson. They are matched by student and by the homeworks of the
    // lesson's course, so two lessons of one course show the same corrections, and a course that
    // comes without homeworks shows none. Of several reports on a lesson the one added last
    // counts.
    fields.add('lesson', ({ id, student: owner, course }) => {
      const isGiven = (homework: number) => course?.homeworks?.some(({ id }) => id === homework)
      const report = tables.reports.findLast(({ lesson }) => lesson === id)
      return {
        user_homework_corrections: tables.corrections
          .filter(correction => correction.student === owner && isGiven(correction.homework_id))
          .map(({ id, project_id, status, level }) => ({ id, project_id, status, level })),
        user_course_report: report ? { id: report.id } : null,
      }
    })

    // Finds an entry by id among those of one student. An unknown id, an id that is no number (NaN
    // equals nothing) and an entry of somebody else all end in the same 404, so the answer does
    // not reveal that another student's entry exists.
    function own<Kept extends { id: number; student: number }>(
      kept: Kept[],
      id: string,
      owner: number,
    ): Kept {
      const found = kept.find(entry => entry.id === Number(id) && entry.student === owner)
      if (!found) throw new ServiceError(404, '没有找到这份报告')
      return found
    }

    // The same three routes under both beginnings.
    for (const base of ['/scratch-server/student', '/student']) {
      app.get<{ Params: { id: string } }>(
        `${base}/homeworks/:id`,
        async (request): Promise<{ homework: Homework }> => {
          student(request)
          const found = tables.tasks.find(({ id }) => id === Number(request.params.id))
          if (!found) throw new ServiceError(404, '没有找到这份作业')
          return { homework: withOrigin(request, found) }
        },
      )

      app.get<{ Params: { id: string } }>(
        `${base}/user_homework_corrections/:id`,
        async (request): Promise<{ user_homework_correction: CorrectionReport }> => {
          // The owner and the raw time are taken out here, so the rest can be spread into the
          // answer; the time returns as update_time.
          const {
            student: owner,
            sent,
            ...correction
          } = own(tables.corrections, request.params.id, student(request))
          // The homework id stands in for the lesson, which a correction does not know.
          const { work, study_schedule }: AboutMarked = fields.of('marked', {
            student: owner,
            homework: correction.homework_id,
            work: correction.project_id,
          })
          return {
            user_homework_correction: {
              ...correction,
              update_time: zonedTime(sent),
              ...(study_schedule && { study_schedule }),
              ...(work && { user_homework: work }),
            },
          }
        },
      )

      app.get<{ Params: { id: string } }>(
        `${base}/user_course_reports/:id`,
        async (request): Promise<{ user_course_report: CourseReport }> => {
          // The ids of lesson and work are held back because the answer carries the whole records
          // instead. The student's id stays in the report.
          const { sent, lesson, work, ...report } = own(tables.reports, request.params.id, student(request))
          const about: AboutMarked = fields.of('marked', { student: report.student, lesson, work })
          // The id comes first and the shared details of a classmate, such as the name, are laid
          // over it.
          const user = { id: report.student, ...fields.of('classmate', { id: report.student }) }
          return {
            user_course_report: {
              ...report,
              update_time: zonedTime(sent),
              study_schedule: { ...about.study_schedule!, user },
              ...(about.work && { project: about.work }),
            },
          }
        },
      )
    }
  },
}
