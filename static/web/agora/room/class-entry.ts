import { readCookie } from '#common/cookies'
import type { AgoraLogin } from '#common/school/class-login'
import type { StudySchedule } from '#common/school/lesson'
import { AgoraSocketEvents, type ClassStatusCache } from '#common/school/second-class'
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
/** Milliseconds until the service is asked again for the class that it has not given. */
const entryPause = 10_000

/** The student as the other pages have left the record; nothing without one. */
export function storedStudent(): Student | undefined {
  const text = readCookie('user') || localStorage.getItem('user')
  return text ? JSON.parse(text) : undefined
}

/** Nothing when the service has not answered, and no login when there is no lesson any more. */
const askForClass = (room: Room): Promise<{ login?: AgoraLogin | undefined } | undefined> =>
  askSignedIn(() => fetchClass(room)).then(
    login => ({ login }),
    () => undefined,
  )

/**
 * Takes the student into the class. Whom the service does not let in can work alone until it does. Answers whether the
 * student's own project opens now: without a lesson the page goes.
 */
export async function enterClass(room: Room): Promise<boolean> {
  const answer = await askForClass(room)
  if (answer) return takeIn(room, answer.login)
  const { chat, work } = room.owners
  const question = new AbortController()
  return new Promise(done => {
    let isAlone = false
    void askForReload(() => {
      if (question.signal.aborted) return
      isAlone = true
      work.uncover()
      chat.isOpen = false
      done(true)
    }, question.signal)
    void enterLater(room, question, () => isAlone).then(done)
  })
}

async function enterLater(room: Room, question: AbortController, isAlone: () => boolean): Promise<boolean> {
  const { chat, connection } = room.owners
  let answer: Awaited<ReturnType<typeof askForClass>>
  while (!answer) {
    await new Promise(done => setTimeout(done, entryPause))
    if (connection.hasLeft) return false
    answer = await askForClass(room)
    if (connection.hasLeft) return false
    // What is made here would go with the page.
    if (answer && !answer.login && isAlone() && !(await makesRoom(room))) answer = undefined
  }
  question.abort()
  chat.isOpen = true
  return takeIn(room, answer.login)
}

/** An empty project must not take the place of a kept one that has not opened yet. */
async function makesRoom({ owners: { work } }: Room): Promise<boolean> {
  await work.opened
  return (await work.ide?.makeRoom()) ?? true
}

/** Sound and picture, messages and class socket start side by side: none waits for another. */
async function takeIn(room: Room, login: AgoraLogin | undefined): Promise<boolean> {
  const { connection, media, whiteboard } = room.owners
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
    // The class server may know nothing of the class yet.
    const status: ClassStatusCache = JSON.parse(cache || '{}') ?? {}
    if (!waits && people.stars.asksForOthers) return people.stars.takeOthers(status)
    waits = false
    void room.takeStatus(status)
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
