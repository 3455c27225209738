import type { SavedWork } from '#common/school/work'
import type { AfterClassTables, Correction, Report, Task } from './records'

type Mark = Partial<Omit<Correction, 'id' | 'student' | 'project_id' | 'homework_id' | 'sent'>>

/** What a teacher does after class, for tests and for the first student. */
export interface HomeworkControl {
  tables: AfterClassTables
  /** Gives a homework; with a `course`, to everybody who has its lesson. */
  give(task: Task): Task
  /** Marks what a student has handed in. */
  mark(work: SavedWork & { student: number }, mark: Mark): Correction
  /** Sends the report of a lesson. */
  report(
    lesson: { id: number; student: number },
    report: Partial<Omit<Report, 'id' | 'student' | 'lesson' | 'sent'>>,
  ): Report
}

export function homeworkControl(
  tables: AfterClassTables,
  now: () => number,
  changed: () => void,
): HomeworkControl {
  return {
    tables,
    give(task) {
      tables.tasks.push(task)
      changed()
      return task
    },
    mark({ id, student, homework_id }, mark) {
      const correction: Correction = {
        id: tables.nextId++,
        student,
        project_id: id,
        homework_id: homework_id!,
        status: 'FINISHED',
        level: 'A',
        homework_completion_degree: 100,
        integrals: 2,
        remark: '',
        sent: now(),
        ...mark,
      }
      tables.corrections.push(correction)
      changed()
      return correction
    },
    report(lesson, report) {
      const sent: Report = {
        id: tables.nextId++,
        student: lesson.student,
        lesson: lesson.id,
        sent: now(),
        ...report,
      }
      tables.reports.push(sent)
      changed()
      return sent
    },
  }
}
