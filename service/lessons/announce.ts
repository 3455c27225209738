import dayjs from 'dayjs'
import type { ServiceControl } from '../core/control'
import type { Lesson } from './records'
import { walkInKinds } from './walk-in'

function describe(control: ServiceControl, { course, start }: Lesson): string {
  const days = dayjs(start).startOf('day').diff(dayjs(control.now()).startOf('day'), 'day')
  const day = ['今天', '明天'][days] ?? dayjs(start).format('M月D日')
  return `《${control.areas.lessons.course(course)?.title}》，${day} ${dayjs(start).format('HH:mm')} 开始`
}

/** Books the kind of lesson that a person has named for the first student. Answers what the person reads. */
export function bookByName(control: ServiceControl, name = 'blocks'): string {
  const { account, homework, lessons } = control.areas
  const kind = Object.hasOwn(walkInKinds, name) && walkInKinds[name]
  if (!kind) return `没有“${name}”这种课，可以选：${Object.keys(walkInKinds).join('、')}`
  const lesson = lessons.walkIn(account.first.id, kind)
  const { course } = lesson
  if (kind.homework) homework.give({ ...kind.homework, id: course * 10 + 9, course })
  return `约好了一节课：${describe(control, lesson)}`
}

/** Tells the person who runs the service when the student's next lesson begins, and how to have one sooner. */
export function announceLessons(
  { control }: { control: ServiceControl },
  print: (line: string) => void = console.log,
): void {
  const { account, lessons } = control.areas
  const { current, next } = lessons.timetable(account.first.id)
  const lesson = current ?? next
  if (lesson) print(`下一节课：${describe(control, lesson)}`)
  const others = Object.keys(walkInKinds).slice(1)
  print(`想马上上课：npm start -- --lesson（后面还可以加上 ${others.join('、')}）`)
}
