import { readCookie } from '#common/cookies'
import type { StudySchedule } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import { askForReload } from '../class-window/ask-for-reload'
import { classKeys, enterLesson, enterRoom } from '../class-window/class-keys'
import { reportEntry } from '../class-window/report-entry'
import { askSignedIn } from '../shell/entry/sign-in-again'
import { WebRouter } from '../shell/router'
import { $Ajax } from '../shell/server-api'
import { useLiveClassStore } from '../shell/stores/live-class'
import type { AgoraClass } from './agora-class'
import { initCanvasList } from './board/slides'
import { initSocket } from './class-socket'
import { createCourseInfo, createTeacherAndStudents, startTimeOf, studentRecord } from './course-info'
import { followLesson } from './follow-lesson'
import { followProject } from './ide-frame'
import { initTRTC } from './media/own-media'
import { initRTM } from './messages/channel'
import { noted } from './noted'
import { socketHandlers } from './socket-handlers'

/** The student as the other pages have left the record; nothing without one. */
export function storedStudent(): Student | undefined {
  const text = readCookie('user') || localStorage.getItem('user')
  return text ? JSON.parse(text) : undefined
}

/**
 * Takes the student into the class. Sound and picture, messages and class socket start side by side: none waits for
 * another. Answers whether there is a class; without one the student can only try again.
 */
export async function init(agora: AgoraClass): Promise<boolean> {
  try {
    if (!(await askSignedIn(() => fetchClass(agora)))) {
      await WebRouter.replace({ name: 'scratch' })
      return false
    }
  } catch {
    void askForReload(() => {
      agora.loadingMask = agora.open = false
      void followProject(agora)
    })
    return false
  }
  if (agora.has_left) return false
  void noted('音视频', initTRTC(agora))
  void noted('消息', initRTM(agora))
  initSocket(agora, socketHandlers)
  void initCanvasList(agora)
  void reportEntry()
  agora.endings.push(followLesson(agora))
  return true
}

/** False when there is no lesson any more, as on a page that is loaded anew after it. */
async function fetchClass(agora: AgoraClass): Promise<boolean> {
  const reply = await $Ajax.GetClassInfo({ params: {} })
  const schedule = reply.study_schedule as StudySchedule
  const own = storedStudent()
  if (!schedule.id) return false
  useLiveClassStore().lesson = schedule
  if (!own) throw new Error('no student')
  agora.room_id = reply.room_id ?? 0
  await enterRoom(agora.room_id)
  enterLesson(schedule.id)
  const login = await $Ajax.LoginAgora({ class_id: schedule.class_id })
  const { teacher, students } = createTeacherAndStudents(schedule.teacher, reply)
  const { id, shareId, name, mobile, avatar } = studentRecord(own)
  Object.assign(agora.teacher, teacher)
  agora.kept_stars = classKeys.stars.read() ?? 0
  Object.assign(agora.me, { id, shareId, name, mobile, avatar, star: agora.kept_stars })
  agora.students = students
  agora.course_info = createCourseInfo(schedule)
  agora.start_time = startTimeOf(schedule)
  const { app_id: appId, channel_name: channel } = login
  const { rtc_token: token, rtc_share_token: share_token } = login
  Object.assign(agora.TRTC, { appId, token, share_token, channel })
  Object.assign(agora.RTM, { appId, token: login.rtm_token, channel })
  return true
}
