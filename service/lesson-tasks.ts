import type { AreaControls } from './core/control'
import type { Task } from './homework/records'
import type { Lesson } from './lessons/records'
import type { Work } from './works/records'

/** What the student has made in this lesson and after it, the newest first. */
const madeSince = ({ works }: AreaControls, { student, attended = 0 }: Lesson): Work[] =>
  works.works.filter(work => work.student === student && work.updated >= attended)

/** What the student has handed in during the lesson, the newest first. */
export function handedIn(areas: AreaControls, lesson: Lesson): Work[] {
  const { samples, python_sample_pythons } = areas.lessons.course(lesson.course) ?? {}
  const tasks = [...(samples ?? []), ...(python_sample_pythons ?? [])].map(({ id }) => id)
  return madeSince(areas, lesson).filter(
    ({ type, relation_id }) => type === 'COURSE_SUBMIT' && tasks.includes(Number(relation_id)),
  )
}

/** What a Python lesson gives to do after its video. */
export const lastPythonTask = ({ homework, lessons }: AreaControls, { course }: Lesson): Task | undefined =>
  lessons.course(course)?.python_sample_pythons && homework.tables.tasks.find(task => task.course === course)

/** What the student still has to do after the lesson's video, in words. */
export function leftToDo(areas: AreaControls, lesson: Lesson): string | undefined {
  const task = lastPythonTask(areas, lesson)
  if (task) {
    const isDone = madeSince(areas, lesson).some(
      ({ homework_id, status }) => homework_id === task.id && status !== 'DRAFT',
    )
    return isDone ? undefined : `做完“${task.name}”，再点“提交作业”`
  }
  const { classification, samples } = areas.lessons.course(lesson.course) ?? {}
  const last = samples?.at(-1)
  if (!last) return undefined
  const done = handedIn(areas, lesson)
  if (classification === 102) {
    const isDone = done.some(({ relation_id }) => Number(relation_id) === last.id)
    return isDone ? undefined : `做完“${last.name}”，再点“提交作业”`
  }
  return done.some(({ program }) => program) ? undefined : '做完作品，再点“发布作品”，让大家都能看到'
}
