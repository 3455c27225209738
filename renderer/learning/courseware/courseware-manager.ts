import { reactive } from 'vue'
import {
  type CoursewareConfig,
  type CoursewareEntry,
  type CoursewareLink,
  coursewareFile,
} from '#common/courseware'
import type { Course } from '#common/school/lesson'
import { $Ajax } from '../../core/api/ajax'
import { ipcBridge } from '../../core/desktop/ipc-bridge'
import { $EventBus } from '../../core/event-bus'
import { linksOf } from './needed-files'

export type CoursewareManager = ReturnType<typeof createCoursewareManager>

/**
 * Downloads the files of courses for class, one after the other, in the desktop client. It changes the record in place.
 * @param save called after every change that a restart must not lose
 * @param isOwn the record belongs to the computer: courses of a brother or sister wait until they are back
 */
export function createCoursewareManager(
  config: CoursewareConfig,
  save: () => void,
  isOwn: (course: number) => boolean = () => true,
) {
  const folders = globalThis.tavomiDesktop!.capabilities.courseware
  const state = reactive({
    /** A run is active; after a pause until its file has ended. */
    downloading: false,
    /** The student wants downloads. */
    downloadFlag: false,
    currentCourse: undefined as number | undefined,
  })
  /** Ends the work on the current course: by a pause, or since the student does not want it any more. */
  let interruption = new AbortController()
  /** A course that is added again gets its folder after the old one has gone. */
  let removals: Promise<unknown> = Promise.resolve()

  function removeFolder(course: number): void {
    removals = removals.then(() => folders.remove(course)).catch(() => {})
  }

  function interrupt(): void {
    state.currentCourse = undefined
    interruption.abort()
    ipcBridge.sendList.cancelMainWindowDownload()
  }

  /** Takes a course out of the record and hands its entry back. */
  function take(course: number): CoursewareEntry | undefined {
    const found = [config.complete, config.errors, config.queue].flatMap(list => {
      const at = list.findIndex(({ id }) => id === course)
      return at < 0 ? [] : list.splice(at, 1)
    })
    return found[0]
  }

  async function downloadFile(link: CoursewareLink, folder: string, signal: AbortSignal): Promise<string> {
    const address =
      link.type === 'video'
        ? (await $Ajax.GetVideoUrl({ params: { video_id: link.id } })).video_url
        : link.url
    signal.throwIfAborted()
    const name = address && coursewareFile(address)
    if (!name) throw new Error('The address names no file')
    const state = await new Promise(done => {
      const off = ipcBridge.on('downstate', (how, what) => {
        if (what !== address) return
        off()
        done(how)
      })
      ipcBridge.sendList.mainWindowDownload(address, `${folder}/${name}`)
    })
    if (state !== 'completed') throw new Error(`The download was ${state}`)
    return name
  }

  async function downloadCourse(course: CoursewareEntry): Promise<void> {
    interruption = new AbortController()
    const { signal } = interruption
    state.currentCourse = course.id
    let outcome: 'complete' | 'errors' = 'complete'
    try {
      // What has failed comes after what is left.
      course.queue.push(...course.errors.splice(0))
      await removals
      const folder = await folders.folder(course.id)
      if (!course.queue.length && !course.success.length) {
        const reply = await $Ajax.GetCourseInfo({ id: course.id })
        course.queue.push(...linksOf(reply.course as Course))
      }
      for (const link of [...course.queue]) {
        if (signal.aborted) break
        const name = await downloadFile(link, folder, signal).catch(() => undefined)
        if (name) course.success.push(name)
        else course.errors.push(link)
        course.queue.shift()
        save()
      }
    } catch {
      outcome = 'errors'
    }
    const at = config.queue.indexOf(course)
    if (at < 0) removeFolder(course.id)
    else if (!signal.aborted) config[outcome].push(...config.queue.splice(at, 1))
    save()
  }

  const next = () => config.queue.find(({ id }) => isOwn(id))

  async function run(): Promise<void> {
    state.downloading = true
    for (let course = next(); state.downloadFlag && course; course = next()) await downloadCourse(course)
    Object.assign(state, { downloading: false, downloadFlag: false, currentCourse: undefined })
  }

  /** The file that is interrupted is fetched again after the others of its course. */
  function pause(): void {
    if (!state.downloading) return
    state.downloadFlag = false
    interrupt()
  }
  ipcBridge.on('mainWindow_close', pause)
  // Addresses of videos are given to a student who is signed in.
  $EventBus.on('studentLeft', pause)

  return {
    state,
    pause,
    /** There is something to download, and nothing is on its way. */
    isUnfinished: () => !state.downloading && next() !== undefined,

    /** Puts a course at the end of the queue, unless it is there or complete. Of one that has failed only the rest is fetched. */
    addCourse(id: number): void {
      const { queue, complete } = config
      const isDone = complete.some(entry => entry.id === id && !entry.errors.length)
      if (isDone || queue.some(entry => entry.id === id)) return
      queue.push(take(id) ?? { id, queue: [], errors: [], success: [] })
    },

    /** Goes through the queue. Fails when there can be no folder for the files. */
    async startUp(): Promise<void> {
      const first = next()
      if (!first) return
      await folders.folder(first.id)
      state.downloadFlag = true
      if (!state.downloading) void run()
    },

    /** Its files go too; those of the course that is being downloaded once the last one has ended. */
    deleteCourse(id: number): void {
      const isCurrent = id === state.currentCourse
      take(id)
      save()
      if (isCurrent) interrupt()
      else removeFolder(id)
    },
  }
}
