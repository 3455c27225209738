import { defineStore } from 'pinia'
import { now, parseTime } from '#common/clock'
import type { CoursewareConfig } from '#common/courseware'
import type { ClassInfo } from '#common/school/class-info'
import { isToCome } from '#common/school/class-time'
import type { StudySchedule } from '#common/school/lesson'
import type { BoughtSeries } from '#common/school/series'
import { $Ajax } from '../api/ajax'
import { $EventBus } from '../event-bus'
import { newestAnswer } from '../newest-answer'

const minute = 60_000

/** One timer for the whole store: a new current lesson replaces it. */
let tipTimer: ReturnType<typeof setInterval> | undefined

const [askLast, askCurrent, askNext] = [newestAnswer(), newestAnswer(), newestAnswer()]

/** The student's timetable. */
export const useSeriesStore = defineStore('series', {
  state: () => ({
    /** The bought series, in the school's order. */
    seriesList: [] as BoughtSeries[],
    lastLesson: null as StudySchedule | null,
    currentLesson: null as StudySchedule | null,
    nextLesson: null as StudySchedule | null,
    /** From half an hour before the current lesson's start until 3 hours after it. */
    attendClassTip: false,
    /** The downloads of the courses. */
    coursewareConfig: { queue: [], complete: [], errors: [] } as CoursewareConfig,
  }),
  keeps: ['coursewareConfig'],

  actions: {
    /** Whether the current lesson starts within so many minutes, or runs. Compared with the clock at each call. */
    startsWithin(minutes: number): boolean {
      const lesson = this.currentLesson
      return lesson !== null && isToCome(lesson, now()) && startOf(lesson) < now() + minutes * minute
    },

    async loadSeries(force = false) {
      if (this.seriesList.length && !force) return
      const { data } = await $Ajax.GetSeriesBoughtV2()
      this.seriesList = (data ?? [])
        .map(series => ({
          ...series,
          start_time: series.start_time || series.end,
          course: series.course ?? [],
        }))
        .sort((a, b) => a.order_num - b.order_num)
    },
    async loadLastLesson() {
      const counts = askLast()
      const lesson = lessonOf(await $Ajax.GetLastStudySchedules())
      if (counts()) this.lastLesson = lesson
    },
    async loadCurrentLesson() {
      const counts = askCurrent()
      try {
        const lesson = lessonOf(await $Ajax.GetCurrentStudySchedules())
        if (!counts()) return
        this.currentLesson = lesson
        this.followAttendClassTip()
      } finally {
        $EventBus.emit('lessonAsked')
      }
    },
    async loadNextLesson() {
      const counts = askNext()
      const lesson = lessonOf(await $Ajax.GetNextStudySchedules())
      if (counts()) this.nextLesson = lesson
    },

    followAttendClassTip() {
      clearInterval(tipTimer)
      const tick = () => {
        const lesson = this.currentLesson
        const running = now() - startOf(lesson)
        const isNear = running > -30 * minute && running < 180 * minute
        this.attendClassTip = isNear && lesson !== null && isToCome(lesson, now())
      }
      tipTimer = setInterval(tick, 1000)
      tick()
    },
  },
})

function startOf(lesson: StudySchedule | null): number {
  return lesson?.book_time ? parseTime(lesson.book_time) : Number.NaN
}

/** The service answers with an empty record when there is none. */
function lessonOf({ study_schedule: lesson }: Partial<ClassInfo>): StudySchedule | null {
  if (!lesson) throw new Error('The answer names no lesson')
  return lesson.id ? (lesson as StudySchedule) : null
}
