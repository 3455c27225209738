import { defineStore } from 'pinia'
import { now, parseTime } from '#common/clock'
import type { CoursewareConfig } from '#common/courseware'
import type { ClassInfo } from '#common/school/class-info'
import { isToCome } from '#common/school/class-time'
import type { StudySchedule } from '#common/school/lesson'
import type { BoughtSeries } from '#common/school/series'
import { $Ajax } from '../api/ajax'
import { saveCourseware } from '../desktop/settings-store'
import { $EventBus } from '../event-bus'
import { syncServerClock } from '../start/server-clock'

const minute = 60_000

const noCourseware = (): CoursewareConfig => ({ queue: [], complete: [], errors: [] })

/** One timer for the whole store: a new current lesson replaces it. */
let tipTimer: ReturnType<typeof setInterval> | undefined

/** The student's timetable. */
export const useSeriesStore = defineStore('series', {
  state: () => ({
    /** The bought series, in the school's order. */
    seriesList: [] as BoughtSeries[],
    lastStudySchedules: null as StudySchedule | null,
    currentStudySchedules: null as StudySchedule | null,
    nextStudySchedules: null as StudySchedule | null,
    /** From half an hour before the current lesson's start until 3 hours after it. */
    attendClassTip: false,
    /** The downloads of the courses. */
    coursewareConfig: noCourseware(),
  }),
  keeps: ['coursewareConfig'],

  actions: {
    /** Whether the current lesson starts within so many minutes, or runs. Compared with the clock at each call. */
    startsWithin(minutes: number): boolean {
      const lesson = this.currentStudySchedules
      return lesson !== null && isToCome(lesson, now()) && startOf(lesson) < now() + minutes * minute
    },
    soonClass(): boolean {
      return this.startsWithin(5)
    },
    soonClass40(): boolean {
      return this.startsWithin(40)
    },
    soonClass60(): boolean {
      return this.startsWithin(60)
    },

    SET_SERIES_LIST(list: BoughtSeries[]) {
      this.seriesList = list
        .map(series => ({
          ...series,
          start_time: series.start_time || series.end,
          course: series.course ?? [],
        }))
        .sort((a, b) => a.order_num - b.order_num)
    },
    SET_LAST_STUDY_SCHEDULES(lesson: Partial<StudySchedule>) {
      this.lastStudySchedules = lessonOrNull(lesson)
    },
    SET_CURRENT_STUDY_SCHEDULES(lesson: Partial<StudySchedule>) {
      this.currentStudySchedules = lessonOrNull(lesson)
    },
    SET_NEXT_STUDY_SCHEDULES(lesson: Partial<StudySchedule>) {
      this.nextStudySchedules = lessonOrNull(lesson)
    },
    SET_ATTEND_CLASS_TIP(shown: boolean) {
      this.attendClassTip = shown
    },
    SET_COURSE_WARE_CONFIG(config?: CoursewareConfig) {
      if (config) this.coursewareConfig = config
    },

    async GET_SERIES_LIST(force = false) {
      if (this.seriesList.length && !force) return
      const reply = await $Ajax.GetSeriesBoughtV2()
      this.SET_SERIES_LIST(reply.data ?? [])
    },
    async GET_LAST_STUDY_SCHEDULES() {
      this.SET_LAST_STUDY_SCHEDULES(lessonOf(await $Ajax.GetLastStudySchedules()))
    },
    async GET_CURRENT_STUDY_SCHEDULES() {
      try {
        this.SET_CURRENT_STUDY_SCHEDULES(lessonOf(await $Ajax.GetCurrentStudySchedules()))
        this.OPEN_ATTEND_CLASS_TIP_TIME()
      } finally {
        $EventBus.emit('lessonAsked')
      }
    },
    async GET_NEXT_STUDY_SCHEDULES() {
      this.SET_NEXT_STUDY_SCHEDULES(lessonOf(await $Ajax.GetNextStudySchedules()))
    },

    OPEN_ATTEND_CLASS_TIP_TIME() {
      clearInterval(tipTimer)
      const tick = () => {
        const lesson = this.currentStudySchedules
        const running = now() - startOf(lesson)
        const isNear = running > -30 * minute && running < 180 * minute
        this.SET_ATTEND_CLASS_TIP(isNear && lesson !== null && isToCome(lesson, now()))
      }
      tipTimer = setInterval(tick, 1000)
      tick()
    },

    SAVE_COURSE_WARE_CONFIG() {
      saveCourseware(this.coursewareConfig)
    },

    LeaveClass(fields: { study_schedule_id: number }) {
      return $Ajax.AskLeave(fields)
    },
    CancelLeaveClass(fields: { study_schedule_id: number }) {
      return $Ajax.CancelLeave(fields)
    },
    EnterClass(fields: { study_schedule_id: number }) {
      return $Ajax.EnterClass(fields)
    },
  },
})

/** Renews the offset of the clock; without an answer it stays as it is. */
export async function GET_NOW_TIME(): Promise<void> {
  await syncServerClock()
}

function startOf(lesson: StudySchedule | null): number {
  return lesson?.book_time ? parseTime(lesson.book_time) : Number.NaN
}

function lessonOf(reply: Partial<ClassInfo>): Partial<StudySchedule> {
  if (!reply.study_schedule) throw new Error('The answer names no lesson')
  return reply.study_schedule
}

function lessonOrNull(lesson: Partial<StudySchedule>): StudySchedule | null {
  return lesson.id ? (lesson as StudySchedule) : null
}
