import { defineStore } from 'pinia'
import { now } from '#common/clock'
import type { CoursewareEntry } from '#common/courseware'
import { refusalOf } from '#common/http'
import type { ClassInfo } from '#common/school/class-info'
import type { ClientConfig } from '#common/school/client-config'
import type { StudySchedule } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import type { LastSubmit } from '#common/school/work'
import { redirectByCourseType } from '../course-redirect'
import { takesOver } from '../enters-class'
import type { VideoItem } from '../player/player'
import { $Ajax } from '../server-api'
import { clockIsSet } from '../server-clock'
import { WebConfig } from '../web-config'
import { useRootStore } from './root'

/** The class that the student attends or waits for. */
export const useLiveClassStore = defineStore('liveClass', {
  state: () => ({
    lesson: null as StudySchedule | null,
    /** Set from the entry into the first live classroom until the end of the class. */
    roomId: null as number | null,
    /** The lesson's video, to be looked at again. */
    latelyVideo: null as VideoItem | null,
    isOpenClass: false,
    /** The class's students, the signed-in one first. */
    onlineStudentList: [] as Student[],
    /** The class is in a room of the school: without devices, film server or place in the timetable. */
    isOffline: false,
    lastSubmitCourseProject: null as LastSubmit | null,
    coursewareConfig: {} as Partial<CoursewareEntry>,
    serverConfig: { default_project_url: '', trtc_model: 'web' } as ClientConfig,
    classData: {} as Partial<ClassInfo>,
  }),
  getters: {
    inClass: state => state.roomId !== null,
    lessonId: state => state.lesson?.id ?? null,
    courseTitle: state => state.lesson?.course.title ?? '',
    trial: state => state.lesson?.course.trial ?? false,
    videoQuestionList: state => questionsAt(state.lesson, 'VIDEO'),
    mainQuestionList: state => questionsAt(state.lesson, 'MAIN'),
    samples: state => state.lesson?.course.samples ?? [],
    pythonSamples: state => state.lesson?.course.python_sample_pythons ?? [],
    afterHomeWorksList: state => state.lesson?.course.homeworks ?? [],
    videoList: state => state.lesson?.course.videos ?? [],
  },
  actions: {
    /** Takes over what the service tells of the current lesson. */
    setCurrentClass(reply: ClassInfo): StudySchedule | null {
      this.isOffline = false
      this.lesson = reply.study_schedule.id ? (reply.study_schedule as StudySchedule) : null
      if (this.lesson) {
        this.setOnlineStudentList(reply.users)
        this.classData = reply
      }
      return this.lesson
    },
    /** The lesson that the student waits for may have been moved. */
    followLesson({ id, book_time }: Partial<StudySchedule>) {
      if (this.lesson?.id === id && book_time) this.lesson!.book_time = book_time
    },
    setOnlineStudentList(students: Student[] | undefined) {
      if (!students) return
      const own = students.find(({ id }) => id === useRootStore().user.id)
      this.onlineStudentList = own ? [own, ...students.filter(student => student !== own)] : students
    },

    /**
     * Loads the current lesson and moves the page when its course belongs on another class route. What the student has
     * opened keeps its page until the lesson is near. Answers the course's type, or false when there is no lesson.
     */
    async checkCourseType(route: string): Promise<number | false | undefined> {
      const lesson = this.setCurrentClass(await $Ajax.GetClassInfo({ params: {} }))
      if (!lesson) return false
      await clockIsSet()
      if (!takesOver(lesson, now())) return
      return redirectByCourseType(lesson.course, route)
    },
    /** Loads the lesson in a room of the school. Answers whether there is one that the service knows. */
    async loadOfflineClass(): Promise<boolean> {
      const reply = await $Ajax.GetOffLineClassInfo({ params: {} }).catch(failure => {
        const refusal = refusalOf(failure)
        if (!refusal || refusal.status === 401) throw failure
      })
      const lesson = reply?.offline_schedule
      if (!lesson?.id) return false
      await clockIsSet()
      // What the computer keeps of a class goes by its number. This one has none, and gets one that no other class has.
      this.setCurrentClass({ study_schedule: lesson, room_id: -lesson.id })
      this.isOffline = true
      return true
    },
    async loadLastSubmit(): Promise<LastSubmit> {
      const { data } = await $Ajax.GetLastSubmit({ study_schedule_id: Number(this.lessonId) })
      this.lastSubmitCourseProject = data
      return data
    },
    /**
     * Answers the address of the project that the IDE opens by default; an empty one when the service is silent.
     * @param profile it tells who the student is, and may still be on its way
     */
    async loadServerConfig(profile?: Promise<unknown>): Promise<string> {
      try {
        // Side by side: an editor opens only after them.
        const [{ client_config }, disabled] = await Promise.all([
          $Ajax.GetClientConfig({ params: {} }),
          $Ajax.GetTrtcNativeDisableList(),
          profile,
        ])
        // Only the desktop application has the other connection.
        const isWeb = !WebConfig.isDesktopClient || disabled.includes(Number(useRootStore().user.id))
        this.serverConfig = isWeb ? { ...client_config, trtc_model: 'web' } : client_config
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
