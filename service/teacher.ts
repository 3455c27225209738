import type { ServiceControl } from './core/control'
import { teacher } from './lessons/teacher'
import { timetable } from './lessons/timetable'
import { recordOf } from './messaging/conversations'

const account = `t-${teacher.id}`
/** Long enough to look like somebody who has read it. */
const reading = 3000

/** Somebody to teach when no test does: greets, begins the lesson at its time, and passes what is handed in. */
export function startTeacher(control: ServiceControl): void {
  const { lessons, liveClass, messaging } = control.areas
  const greeted = new Set<number>()

  liveClass.onJoin = student => {
    const { current } = timetable(
      lessons.tables.lessons.filter(lesson => lesson.student === student),
      control.now(),
    )
    // A page that is loaded anew joins again.
    if (!current || greeted.has(current.id)) return
    greeted.add(current.id)
    const person = `u-${student}`
    messaging.write(account, person, '你好，我是小鹿老师[微笑] 有问题就在这里告诉我哦！')
    const left = current.start - control.now()
    const begin = () =>
      messaging.command(account, person, { type: 'CLASS_BEGIN', sequenceNumber: control.now() })
    if (left > 0) setTimeout(begin, left)
  }

  messaging.onMessage = ({ from, to, elements }) => {
    if (to !== account || recordOf(elements[0]).type !== 'HOMEWORK') return
    const { workType } = recordOf(elements[0]) as { workType?: string }
    const passed = { type: 'CHECK_WORK', value: 3, workType, sequenceNumber: control.now() }
    setTimeout(() => messaging.command(account, from, passed), reading)
  }
}
