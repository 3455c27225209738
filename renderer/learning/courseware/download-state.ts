/*
 * Derives the line of one course from the saved lists and the id of the course being downloaded.
 * It keeps no state and changes nothing, so it can be called again after each change of the
 * record.
 */
import type { CoursewareConfig, CoursewareEntry } from '#common/courseware'

export interface CourseRow {
  text: string
  button?: '取消' | '删除' | '重新下载'
  /** Of the course that is being downloaded. */
  progress?: { percent: number; fraction: string }
}

function progressOf({ success, errors, queue }: CoursewareEntry) {
  // Failed files count towards the total but not as done, so a course with errors ends below 100%.
  const total = success.length + errors.length + queue.length
  // Before the list of files is known the total is 0, and the check avoids NaN. Rounding down
  // turns 2 of 3 into 66.
  const percent = total ? Math.floor((100 * success.length) / total) : 0
  return { percent, fraction: `${success.length}/${total}` }
}

/** How a course stands, and what the student can do about it. */
export function rowOf(config: CoursewareConfig, current: number | undefined, course: number): CourseRow {
  const find = (list: CoursewareEntry[]) => list.find(({ id }) => id === course)
  const waiting = find(config.queue)
  // The queue is looked at first; a course in it is waiting unless it is the current one.
  if (waiting && course !== current) return { text: '等待下载', button: '取消' }
  if (waiting) {
    const progress = progressOf(waiting)
    return { text: `下载中 ${progress.percent}%`, button: '取消', progress }
  }
  const complete = find(config.complete)
  // A complete course may still hold files that failed, and then it is offered again just like one
  // that could not begin.
  if (find(config.errors) || complete?.errors.length) return { text: '下载失败', button: '重新下载' }
  return complete ? { text: '已下载', button: '删除' } : { text: '未下载' }
}
