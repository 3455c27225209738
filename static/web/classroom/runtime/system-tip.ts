import { now, parseTime } from '#common/clock'
import type { Course, StudySchedule } from '#common/school/lesson'
import { saveWork } from '../../class-window/save-work'
import { redirectByCourseType } from '../../shell/course-redirect'
import { $Ajax } from '../../shell/server-api'
import { answerTo } from '../../shell/services/message-box'
import { useScratchStore } from '../../shell/stores/scratch'
import type { ScratchController } from './scratch-controller'

const pause = 120_000
const soon = 120_000
const later = 3_600_000
const title = '上课提醒'

/** Tells a student who works outside class of the next lesson, and leads there. */
export class SystemTip {
  private timer: ReturnType<typeof setInterval> | undefined
  /** The student has been told of a lesson in this window. */
  private classTipsFlag = false

  constructor(readonly scratchController: ScratchController) {}

  pollingCheckClass(checkNow = false, remindNow = false): void {
    if (remindNow) {
      this.classTipsFlag = true
      const question = { title, msg: '您即将上课，是否进入教室' }
      answerTo({ ...question, confirmButtonText: '进入课堂', cancelButtonText: '取消' }).then(answer => {
        const { course } = useScratchStore()
        if (answer === 'confirm' && course) redirectByCourseType(course)
      })
    }
    if (checkNow) void this.checkClass()
    this.stop()
    this.timer = setInterval(() => {
      if (this.scratchController.inClass) this.stop()
      else void this.checkClass()
    }, pause)
  }

  stop(): void {
    clearInterval(this.timer)
  }

  async checkClass(): Promise<void> {
    const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    const lesson = reply?.study_schedule
    if (!lesson?.id || this.scratchController.inClass) return
    const { book_time, course } = lesson as StudySchedule
    const left = parseTime(book_time) - now()
    const question = { title, msg: `您即将上《${course.title}》，是否进入教室`, closeVisible: true }
    if (left < soon) {
      this.stop()
      this.classTipsFlag = true
      const texts = { confirmButtonText: '直接上课', cancelButtonText: '保存工程进入教室' }
      const answer = await answerTo({ ...question, ...texts })
      if (answer === 'confirm') redirectByCourseType(course)
      else if (answer === 'cancel') await this.saveProject(course)
    } else if (!this.classTipsFlag && left < later) {
      this.classTipsFlag = true
      const texts = { confirmButtonText: '立即进入教室', cancelButtonText: '我知道了，稍后进入' }
      if ((await answerTo({ ...question, ...texts })) === 'confirm') await this.saveProject(course)
    }
  }

  /** Saves the open work and goes to the class. */
  async saveProject(course: Course): Promise<void> {
    const saved = await saveWork(() => this.scratchController.saveProject())
    if (saved !== undefined) redirectByCourseType(course)
  }
}
