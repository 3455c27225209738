import { now } from '#common/clock'
import { refusalOf } from '#common/http'
import { askForReload } from '../../class-window/ask-for-reload'
import { redirectByCourseType } from '../../shell/course-redirect'
import { takesOver } from '../../shell/enters-class'
import { askSignedIn } from '../../shell/entry/sign-in-again'
import { getUrlParam } from '../../shell/launch-params'
import { $Ajax } from '../../shell/server-api'
import { clockIsSet } from '../../shell/server-clock'
import { useRootStore } from '../../shell/stores/root'
import { WebConfig } from '../../shell/web-config'
import type { Connection } from '../connection/connection'

/**
 * Fetches what every class page needs: the student, the current lesson and the service's configuration. Answers
 * whether the page can go on.
 * @param route name of the class route that the page is on
 */
export async function fetchClass(connection: Connection, route: string): Promise<boolean> {
  try {
    await askSignedIn(() => {
      const profile = useRootStore().loadProfile()
      return Promise.all([fetchConfig(connection, profile), profile, fetchLesson(connection, route)])
    })
    return true
  } catch {
    askForReload()
    return false
  }
}

/** The page of a class in a room of the school stays what it is: the timetable would lead it to another lesson. */
async function fetchLesson(connection: Connection, route: string): Promise<void> {
  const isInRoom = route !== 'pythonClass' && Number.parseInt(getUrlParam('offline_class_id') ?? '', 10) > 0
  if (!isInRoom || !(await fetchOfflineLesson(connection))) await fetchBookedLesson(connection, route)
}

/**
 * Fetches the current lesson and moves the page when its course belongs on another class route. What the student has
 * opened keeps its page until the lesson is near. Answers the course's type, or false when there is no lesson.
 */
export async function fetchBookedLesson(
  connection: Connection,
  route: string,
): Promise<number | false | undefined> {
  connection.take(await $Ajax.GetClassInfo({ params: {} }))
  const { lesson } = connection
  if (!lesson) return false
  await clockIsSet()
  if (takesOver(lesson, now())) return redirectByCourseType(lesson.course, route)
}

/** The lesson in a room of the school. Answers whether there is one that the service knows. */
async function fetchOfflineLesson(connection: Connection): Promise<boolean> {
  const reply = await $Ajax.GetOffLineClassInfo({ params: {} }).catch(failure => {
    const refusal = refusalOf(failure)
    if (!refusal || refusal.status === 401) throw failure
  })
  const lesson = reply?.offline_schedule
  if (!lesson?.id) return false
  await clockIsSet()
  // What the computer keeps of a class goes by its number. This one has none, and gets one that no other class has.
  connection.take({ study_schedule: lesson, room_id: -lesson.id })
  connection.isOffline = true
  return true
}

/**
 * How the service wants this client to run; when it is silent, everything stays as it is.
 * @param profile it tells who the student is, and may still be on its way
 */
export async function fetchConfig(connection: Connection, profile?: Promise<unknown>): Promise<void> {
  try {
    // Side by side: an editor opens only after them.
    const [{ client_config }, disabled] = await Promise.all([
      $Ajax.GetClientConfig({ params: {} }),
      $Ajax.GetTrtcNativeDisableList(),
      profile,
    ])
    // An empty record is silence, too.
    if (!client_config) return
    // Only the desktop application has the other connection.
    const isWeb = !WebConfig.isDesktopClient || disabled.includes(Number(useRootStore().user.id))
    connection.config = isWeb ? { ...client_config, trtc_model: 'web' } : client_config
  } catch {}
}
