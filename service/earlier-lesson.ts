/*
 * Looks up the first student's latest finished lesson and the homework of its course, saves one
 * work for each over HTTP as the student's own client would, then has the homework marked and the
 * lesson reported. A session lasts just as long as the saving. Nothing happens without such a
 * lesson or task, or once there is a report, so a second call adds nothing.
 */
import type { Service } from './core/service'
import { sampleAddress } from './lessons/sample-project'
import { coverAddress } from './media/covers'
import { markHomework, reportLesson } from './teacher-after-class'

/** Lets the first student find a lesson that is over: what was made in it and after it, marked and reported. */
export async function bringEarlierLesson(service: Service): Promise<void> {
  const { control, origin } = service
  const { account, homework, lessons, works } = control.areas
  const student = account.first.id
  const lesson = lessons.tables.lessons
    .filter(({ student: own, finished }) => own === student && finished)
    .toSorted((a, b) => a.start - b.start)
    .at(-1)
  const task = homework.tables.tasks.find(({ course }) => course === lesson?.course)
  // One report of whichever student is enough to stop here.
  if (!lesson || !task || homework.tables.reports.length) return

  // The saving route is told who the student is by this token alone.
  const token = control.sessions.start(student)
  const save = async (project: { name: string; [field: string]: unknown }, cover: string) => {
    await fetch(`${origin}/works/saved`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        token,
        op_type: 1,
        project,
        cover_url: origin + cover,
        scratch_url: origin + sampleAddress(project.name, 'singing-fish'),
      }),
    })
  }
  const sample = lessons.course(lesson.course)?.samples?.[0]
  const name = sample?.name ?? ''
  await save(
    { name, operation_guide: sample?.operation_guide, type: 'COURSE_SUBMIT', relation_id: sample?.id },
    coverAddress('work', 1, name),
  )
  const homeworkName = task.name ?? ''
  await save(
    { name: homeworkName, type: 'HOMEWORK', status: 'SUBMITTED', relation_id: task.id },
    coverAddress('work', 2, homeworkName),
  )
  control.sessions.endOne(token)
  // The order of the saves matters: the first entry of works is taken for the homework, which was
  // saved last.
  markHomework(service, works.works[0]!)
  reportLesson(service, lesson)
}
