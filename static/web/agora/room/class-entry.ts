import { readCookie } from '#common/cookies'
import type { AgoraLogin } from '#common/school/class-login'
import type { StudySchedule } from '#common/school/lesson'
import { AgoraSocketEvents } from '#common/school/second-class'
import type { Student } from '#common/school/student'
import { askForReload } from '../../class-window/ask-for-reload'
import { enterLesson, enterRoom } from '../../class-window/class-keys'
import { reportEntry } from '../../class-window/report-entry'
import { askSignedIn } from '../../shell/entry/sign-in-again'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { noted } from '../connection/noted'
import type { Room } from './room'

/** So long the class server has to tell how the lesson stands. */
const patience = 10_000

/** The student as the other pages have left the record; nothing without one. */
export function storedStudent(): Student | undefined {
  const text = readCookie('user') || localStorage.getItem('user')
  return text ? JSON.parse(text) : undefined
}

/**
 * Takes the student into the class. Sound and picture, messages and class socket start side by side: none waits for
 * another. Answers whether there is a class; without one the student can only try again.
 */
export async function enterClass(room: Room): Promise<boolean> {
  const { chat, connection, media, whiteboard, work } = room.owners
  let login: AgoraLogin | undefined
  try {
    login = await askSignedIn(() => fetchClass(room))
  } catch {
    void askForReload(() => {
      work.uncover()
      chat.isOpen = false
      // The IDE may still be loading.
      void work.opened.then(() => work.openKept())
    })
    return false
  }
  // There is no lesson any more, as on a page that is loaded anew after it.
  if (!login) await WebRouter.replace({ name: 'scratch' })
  if (!login || connection.hasLeft) return false
  void noted('音视频', media.open(login))
  void noted('消息', connection.open(login))
  void whiteboard.load()
  void reportEntry(() => ({ id: connection.lesson.id, book_time: connection.startTime }))
  room.notice.announce(() => void beginClass(room))
  room.awaitStart()
  return true
}

async function beginClass(room: Room): Promise<void> {
  await room.owners.deviceCheck.run()
  room.askStatus()
}

async function fetchClass(room: Room): Promise<AgoraLogin | undefined> {
  const { connection, people } = room.owners
  const reply = await $Ajax.GetClassInfo({ params: {} })
  const schedule = reply.study_schedule as StudySchedule
  const own = storedStudent()
  if (!schedule.id) return
  if (!own) throw new Error('no student')
  await enterRoom(reply.room_id ?? 0)
  enterLesson(schedule.id)
  const login = await $Ajax.LoginAgora({ class_id: schedule.class_id })
  connection.take(schedule, reply, own)
  people.stars.takeKept()
  return login
}

/** The class server tells how the lesson stands, and the page takes it over. Hands back what asks for it. */
export function awaitStatus(room: Room): () => void {
  const { connection, people } = room.owners
  const { socket } = connection
  let waits = false
  /** At each connection, until the answer has come. */
  function ask(): void {
    if (waits && socket.isConnected)
      socket.send(AgoraSocketEvents.SYNC_ALL_STATUS, { id: connection.lesson.classId })
  }
  socket.events.on('connect', ask)
  socket.events.on(AgoraSocketEvents.SYNC_ALL_STATUS, ({ id, cache }) => {
    if (id !== connection.me.id) return
    waits = false
    // The class server may know nothing of the class yet.
    void room.takeStatus(JSON.parse(cache || '{}') ?? {})
  })
  return () => {
    // It may not know those that this computer has kept.
    if (people.stars.shown) people.stars.report()
    waits = true
    ask()
    // A class server that does not answer holds nothing up.
    setTimeout(() => room.commands.lessonIsBack(), patience)
  }
}
