import type { Socket } from 'socket.io'
import { classSocketPath } from '#common/school/class-socket'
import {
  type AgoraSocketEvent,
  AgoraSocketEvents,
  type AgoraSocketMessage,
  type SecondClassEntry,
  secondClassType,
} from '#common/school/second-class'
import { refusal } from '../core/replies'
import { hasSeat } from '../core/seats'
import type { Area } from '../core/service'
import { classIdIn } from './class-id'
import { type ClassStatus, keepStatus, newClassStatus } from './class-status'
import { answerSlides } from './slides'
import { TeacherSide } from './teacher-side'

/** One event that a student's page has sent. */
export interface SecondClassMessage {
  /** "u-" and the student's id. */
  from: string
  event: AgoraSocketEvent
  data: unknown
}

/** What tests see of the second live classroom's class server, and what they do as teacher. */
export interface SecondClassControl {
  /** Everything that came from students, oldest first. */
  messages: SecondClassMessage[]
  /** Told of everything that comes from students. */
  onMessage: ((message: SecondClassMessage) => void) | undefined
  /** Questions of these names get no answer. */
  unanswered: Set<AgoraSocketEvent>
  /** Data of a student's events of this name, oldest first. */
  received<Data = Record<string, unknown>>(event: AgoraSocketEvent, from?: string): Data[]
  /** Tells a student's page something. */
  tell(student: string, event: AgoraSocketEvent, data?: unknown): void
  /** The teacher's side knows that the lesson has begun. */
  begin(student: string): void
  /** Lets a student rest, and tells each second how long still. */
  rest(student: string, seconds: number): void
  /** The teacher of a student's class, at the round table and at the slides. */
  teacherOf(student: string): TeacherSide
  /** The teacher comes into the class, perhaps again. */
  teacherJoins(): void
}

declare module '../core/control' {
  interface AreaControls {
    secondClass: SecondClassControl
  }
}

/** The class server of the second live classroom. It answers by events, never by acknowledgements. */
export const secondClass: Area = {
  name: 'second-class',
  register({ control, fields, sessions, sockets, store }) {
    const { classes } = store.table<{ classes: Record<string, ClassStatus> }>('second-class', () => ({
      classes: {},
    }))
    /** Each student's newest page, with its class. */
    const present = new Map<string, { socket: Socket; room: string }>()

    function join(from: string, socket: Socket, data: object): void {
      const room = `class-${classIdIn(data)}`
      present.set(from, { socket, room })
      socket.join(room)
      socket.to(room).emit(AgoraSocketEvents.STU_JOIN, from)
    }

    /** Keeps how the lesson stands, and hands it to a page that asks. */
    function answerStatus(from: string, socket: Socket, event: AgoraSocketEvent, data: object): void {
      const lesson = (classes[classIdIn(data)] ??= newClassStatus())
      if (secondClass.unanswered.has(event)) return
      keepStatus(lesson, from, event, data)
      answerSlides(lesson.slides, from, socket, event, data)
      store.changed('second-class')
      if (event === AgoraSocketEvents.SYNC_ALL_STATUS)
        socket.emit(event, { id: from, cache: JSON.stringify(lesson.members) })
    }

    const studentOf = (entry: object) => sessions.studentOf((entry as SecondClassEntry).token)
    const server = sockets.io(classSocketPath, {
      type: secondClassType,
      admits: entry => studentOf(entry) !== undefined,
      enter(socket) {
        const student = studentOf(socket.handshake.auth)!
        const from = `u-${student}`
        socket.on('disconnect', () => {
          if (present.get(from)?.socket === socket) present.delete(from)
        })
        return (name, message) => {
          const event = name as AgoraSocketEvent
          const { id, data } = message as AgoraSocketMessage<object>
          if (id !== from || !hasSeat(fields, student, `class-${classIdIn(data)}`))
            throw refusal(403, '请先进入教室')
          if (control.keepsRequests) secondClass.messages.push({ from, event, data })
          if (event === AgoraSocketEvents.STU_JOIN) join(from, socket, data)
          answerStatus(from, socket, event, data)
          secondClass.onMessage?.({ from, event, data })
          return {}
        }
      },
    })

    const secondClass: SecondClassControl = {
      messages: [],
      onMessage: undefined,
      unanswered: new Set(),
      received: <Data>(wanted: AgoraSocketEvent, from?: string) =>
        secondClass.messages
          .filter(({ event, from: sender }) => event === wanted && (from === undefined || sender === from))
          .map(({ data }) => data as Data),
      tell(student, event, data) {
        const seat = present.get(student)
        if (!seat) throw new Error(`${student} is not in class`)
        seat.socket.emit(event, data)
      },
      begin(student) {
        for (const { members } of Object.values(classes))
          if (members[student]) members[student].class_is_begin = true
      },
      rest(student, seconds) {
        if (!present.has(student)) return
        secondClass.tell(student, AgoraSocketEvents.REST_TIME_UPDATE, { id: student, rest: seconds })
        if (seconds > 0) setTimeout(() => secondClass.rest(student, seconds - 1), 1000)
      },
      teacherOf(student) {
        const room = present.get(student)?.room
        if (!room) throw new Error(`${student} is not in class`)
        return new TeacherSide(classes[room.replace('class-', '')]!, (event, data) =>
          server.to(room).emit(event, data),
        )
      },
      teacherJoins() {
        for (const { slides } of Object.values(classes)) slides.added = []
        for (const { socket } of present.values()) socket.emit(AgoraSocketEvents.TEACHER_JOIN)
      },
    }
    control.areas.secondClass = secondClass
  },
}
