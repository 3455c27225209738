import { defineStore } from 'pinia'
import { now, parseTime } from '#common/clock'
import { readCookie } from '#common/cookies'
import type { CoursewareEntry } from '#common/courseware'
import { refusalOf } from '#common/http'
import type { ClassInfo } from '#common/school/class-info'
import type { ClassLogin } from '#common/school/class-login'
import type { ClientConfig } from '#common/school/client-config'
import type { StudySchedule } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import type { LastSubmit } from '#common/school/work'
import { redirectByCourseType } from '../course-redirect'
import { near, takesOver } from '../enters-class'
import type { VideoItem } from '../player/player'
import { $Ajax } from '../server-api'
import { clockIsSet } from '../server-clock'
import { $EventBus } from '../services/event-bus'
import { customType } from '../vocabulary/custom-type'
import { WebConfig } from '../web-config'
import { useRootStore } from './root'

/** The instant-messaging login, in the messaging library's own words. */
export interface LoginInfo {
  sdkAppID: unknown
  identifier: unknown
  accountType: unknown
  userSig: unknown
  identifierNick: string
  headurl: string
}

let openClassTimer: ReturnType<typeof setInterval> | undefined
let recessTimer: ReturnType<typeof setInterval> | undefined

/** The class that the student attends or waits for. */
export const useScratchStore = defineStore('scratch', {
  state: () => ({
    customType,
    study_schedule: null as StudySchedule | null,
    /** The lesson's video, to be looked at again. */
    latelyVideo: null as VideoItem | null,
    homeworkList: [] as unknown[],
    isOpenClass: false,
    classBeginTipFlag: readCookie('classBeginTipFlag'),
    loginInfo: {} as Partial<LoginInfo>,
    /** Seconds until the lesson starts. */
    openClassCountDown: 0,
    /** The class's students, the signed-in one first. */
    onlineStudentList: [] as Student[],
    isOffline: false,
    inClass: false,
    lastSubmitCourseProject: null as LastSubmit | null,
    coursewareConfig: {} as Partial<CoursewareEntry>,
    serverConfig: { default_project_url: '', trtc_model: 'web' } as ClientConfig,
    classData: {} as Partial<ClassInfo>,
    /** Seconds of recess left. */
    recessCountDown: 0,
  }),
  getters: {
    study_schedule_id: state => state.study_schedule?.id ?? null,
    classBegins: state => state.study_schedule !== null,
    course: state => state.study_schedule?.course,
    courseTitle: state => state.study_schedule?.course.title ?? '',
    trial: state => state.study_schedule?.course.trial ?? false,
    videoQuestionList: state => questionsAt(state.study_schedule, 'VIDEO'),
    mainQuestionList: state => questionsAt(state.study_schedule, 'MAIN'),
    samples: state => state.study_schedule?.course.samples ?? [],
    pythonSamples: state => state.study_schedule?.course.python_sample_pythons ?? [],
    afterHomeWorksList: state => state.study_schedule?.course.homeworks ?? [],
    videoList: state => state.study_schedule?.course.videos ?? [],
  },
  actions: {
    // These read the clock, which a getter would not notice.
    soonClass2(): boolean {
      return startsWithin(this.study_schedule, near)
    },
    soonClass30(): boolean {
      return startsWithin(this.study_schedule, 1_800_000)
    },
    soonClass60(): boolean {
      return startsWithin(this.study_schedule, 3_600_000)
    },

    setStudySchedule(lesson: StudySchedule | null) {
      this.study_schedule = lesson
    },
    /** Takes over what the service tells of the current lesson. */
    setCurrentClass(reply: ClassInfo): StudySchedule | null {
      const lesson = reply.study_schedule.id ? (reply.study_schedule as StudySchedule) : null
      this.setStudySchedule(lesson)
      if (lesson) {
        this.SET_ONLINE_STUDENT_LIST(reply.users)
        this.SET_CLASS_DATA(reply)
      }
      return lesson
    },
    /** The lesson that the student waits for may have been moved. */
    followLesson({ id, book_time }: Partial<StudySchedule>) {
      if (this.study_schedule?.id === id && book_time) this.study_schedule!.book_time = book_time
    },
    setLatelyVideo(video: VideoItem | null) {
      this.latelyVideo = video
    },
    setHomeworkList(homeworks: unknown[]) {
      this.homeworkList = homeworks
    },
    setIsOpenClass(open: boolean) {
      this.isOpenClass = open
    },
    SET_IS_OFFLINE(offline: boolean) {
      this.isOffline = offline
    },
    SET_IN_CLASS(inClass: boolean) {
      this.inClass = inClass
    },
    SET_LAST_SUBMIT_COURSE_PROJECT(project: LastSubmit | null) {
      this.lastSubmitCourseProject = project
    },
    SET_CLASS_DATA(data: ClassInfo) {
      this.classData = data
    },
    SET_ONLINE_STUDENT_LIST(students: Student[] | undefined) {
      if (!students) return
      const own = students.find(({ id }) => id === useRootStore().user.id)
      this.onlineStudentList = own ? [own, ...students.filter(student => student !== own)] : students
    },
    SET_COURSE_WARE_CONFIG(entry: CoursewareEntry | undefined) {
      if (entry) this.coursewareConfig = entry
    },
    SET_LOGIN_WEBIM_INFO({ loginRes }: { loginRes: ClassLogin }) {
      this.loginInfo = {
        sdkAppID: loginRes.tim_appid,
        identifier: loginRes.qim_id,
        accountType: loginRes.tim_account_type,
        userSig: loginRes.qim_token,
        identifierNick: '',
        headurl: '',
      }
    },
    SET_SERVER_CONFIG(config: ClientConfig | undefined) {
      if (config) this.serverConfig = config
      // Only the desktop application has the other connection.
      if (!WebConfig.isDesktopClient) this.serverConfig.trtc_model = 'web'
    },

    /** A running countdown that passes the start ends and says so; without one the value just stands. */
    SET_OPEN_CLASS_COUNT_DOWN({ openClassCountDown }: { openClassCountDown: number }) {
      if (openClassCountDown >= 0 || !openClassTimer) {
        this.openClassCountDown = openClassCountDown
        return
      }
      this.stopOpenClassCountDown()
      $EventBus.emit(this.inClass ? 'beginClassTips' : 'lessonBegins')
    },
    stopOpenClassCountDown() {
      clearInterval(openClassTimer)
      openClassTimer = undefined
      this.openClassCountDown = 0
    },
    /** Counts down to the lesson. -1: the teacher has begun already. */
    startOpenClassCountDown(seconds: number) {
      this.SET_OPEN_CLASS_COUNT_DOWN({ openClassCountDown: seconds })
      this.setIsOpenClass(this.openClassCountDown <= 0)
      if (seconds <= 0) return
      clearInterval(openClassTimer)
      openClassTimer = setInterval(() => {
        const left = parseTime(this.study_schedule?.book_time ?? '') - now()
        // The last half second is over: the lesson begins.
        this.SET_OPEN_CLASS_COUNT_DOWN({ openClassCountDown: Math.round(left / 1000) || -1 })
      }, 1000)
    },
    SET_RECESS_COUNT_DOWN(seconds: number) {
      if (seconds <= 0 && recessTimer) {
        clearInterval(recessTimer)
        recessTimer = undefined
        this.recessCountDown = 0
      } else this.recessCountDown = seconds
    },
    startOpenRecessCountDown(seconds: number) {
      this.SET_RECESS_COUNT_DOWN(seconds)
      if (seconds <= 0) return
      clearInterval(recessTimer)
      // By the clock: a computer that sleeps holds up the timer.
      const end = now() + seconds * 1000
      recessTimer = setInterval(() => {
        this.SET_RECESS_COUNT_DOWN(Math.round((end - now()) / 1000))
      }, 1000)
    },

    /** Whether the service has answered; without an answer the student would count as absent. */
    ENTER_CLASS(): Promise<boolean> {
      return $Ajax.EnterClass({ study_schedule_id: this.study_schedule_id }).then(
        () => true,
        // An ended login is no answer: the student signs in again and was here.
        failure => {
          const status = refusalOf(failure)?.status ?? 500
          return status < 500 && status !== 401
        },
      )
    },
    /**
     * Loads the current lesson and moves the page when its course belongs on another class route. What the student has
     * opened keeps its page until the lesson is near. Answers the course's type, or false when there is no lesson.
     */
    async CHECK_COURSE_TYPE(route: string): Promise<number | false | undefined> {
      const lesson = this.setCurrentClass(await $Ajax.GetClassInfo({ params: {} }))
      if (!lesson) return false
      await clockIsSet()
      if (!takesOver(lesson, now())) return
      return redirectByCourseType(lesson.course, route)
    },
    async GET_LAST_SUBMIT(): Promise<LastSubmit> {
      const { data } = await $Ajax.GetLastSubmit({ study_schedule_id: Number(this.study_schedule_id) })
      this.SET_LAST_SUBMIT_COURSE_PROJECT(data)
      return data
    },
    /**
     * Answers the address of the project that the IDE opens by default; an empty one when the service is silent.
     * @param profile it tells who the student is, and may still be on its way
     */
    async GET_SERVER_CONFIG(profile?: Promise<unknown>): Promise<string> {
      try {
        // Side by side: an editor opens only after them.
        const [{ client_config }, disabled] = await Promise.all([
          $Ajax.GetClientConfig({ params: {} }),
          $Ajax.GetTrtcNativeDisableList(),
          profile,
        ])
        if (disabled.includes(Number(useRootStore().user.id))) client_config.trtc_model = 'web'
        this.SET_SERVER_CONFIG(client_config)
        return client_config.default_project_url
      } catch {
        return ''
      }
    },
  },
})

function questionsAt(lesson: StudySchedule | null, location: string) {
  return lesson?.course.questions?.filter(question => question.location === location) ?? []
}

function startsWithin(lesson: StudySchedule | null, time: number): boolean {
  return lesson !== null && parseTime(lesson.book_time) < now() + time
}
