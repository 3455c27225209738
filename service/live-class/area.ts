import type { Socket } from 'socket.io'
import {
  classSocketPath,
  type JoinAnswer,
  type JoinOption,
  type PublicStatus,
  type RoomLists,
  type ScratchSwitch,
  type ScratchSwitchConfirm,
  type SignallingStatusItem,
  SocketEvent,
  type StudentStatusRecord,
  type VideoInfo,
} from '#common/school/class-socket'
import { refusal } from '../core/replies'
import { hasSeat } from '../core/seats'
import type { Area } from '../core/service'
import { assistantCommand, type BegunStroke, type Board, boardFor, newBoard, record } from './board'
import { applyItem, attend, changeLists, changeStatus, newRoom, type Room, recordFor } from './rooms'
import type { TableChange } from './round-table'

/** One message that a student in class has sent. */
export interface ClassMessage {
  student: number
  event: string
  data: unknown
}

export interface TeacherBoard {
  /** Opens or closes the students' boards, and says who draws along. */
  change(fields: Partial<Pick<Board, 'isOpen' | 'assistants'>>): void
  draw(command: string): void
}

/** What tests see of the class server, and what they do as teacher. Lost and refused connections: `ServiceControl`. */
export interface LiveClassControl {
  /** Every join that was let in, oldest first. */
  joins: { student: number; room: number }[]
  /** Told of every student who comes in. */
  onJoin: ((student: number, room: number) => void) | undefined
  /** Told of every change in how far a student is with the lesson's video. */
  onVideo: ((student: number, change: Partial<VideoInfo>) => void) | undefined
  /** Told of every hand that goes up, and how to have it taken down. */
  onHand: ((student: number, lower: () => void) => void) | undefined
  /** Everything that came from students in class, oldest first. */
  messages: ClassMessage[]
  /** Payload of a student's newest message of this kind. */
  last<Data>(event: SocketEvent, student?: number): Data | undefined
  /** Sends an event to a student's page and waits for the answer. */
  ask<Answer>(student: number, event: SocketEvent, data?: unknown): Promise<Answer>
  /** The teacher watches a student's IDE, shows the own one or ends that; answers what the student's page says. */
  shareIde<Answer = object>(student: number, change: ScratchSwitch): Promise<Answer>
  /** Told of every change in a student's watched IDE. */
  onIdeChange: ((student: number, change: CaptureMessage | ScratchSwitchConfirm) => void) | undefined
  /** Changes a student's status, and tells the page. */
  setStatus(student: number, fields: Partial<StudentStatusRecord>): void
  /** Changes what everybody in the room of this student sees. */
  setRoom(student: number, lists: Partial<RoomLists>): void
  /** Leads the round table in the room of this student. */
  table(student: number, change: TableChange): void
  /** Shows everybody in a room what one of them has won. */
  reward(room: number, status: PublicStatus): void
  /**
   * The teacher's side of the whiteboard in the room of this student, also while the student is away.
   * @param hear told of every command of an assistant
   */
  joinBoard(student: number, hear: (command: string) => void): TeacherBoard
}

/** One change of a watched IDE; only the teacher's IDE reads what it is. */
export interface CaptureMessage {
  data: { eventType: string }
  version: number
}

declare module '../core/control' {
  interface AreaControls {
    liveClass: LiveClassControl
  }
}

const answerTimeout = 10_000

/** The class server: it knows who is in which room, and keeps each student's status. */
export const liveClass: Area = {
  name: 'live-class',
  register({ sockets, store, control, fields, sessions, now }) {
    const { rooms } = store.table<{ rooms: Record<number, Room> }>('live-class', () => ({ rooms: {} }))
    /** Each student's newest page in class. */
    const present = new Map<number, { socket: Socket; room: Room; stroke?: BegunStroke }>()
    const boardListeners = new Map<Room, (command: string) => void>()

    function seat(student: number) {
      const found = present.get(student)
      if (!found) throw new Error(`Student ${student} is not in class`)
      return found
    }

    function tell(student: number): void {
      const { socket, room } = seat(student)
      socket.emit(SocketEvent.UPDATE_SIGNALLING, recordFor(room, student), () => {})
    }

    function tellRoom(room: Room, except?: number): void {
      for (const [student, seat] of present) if (seat.room === room && student !== except) tell(student)
    }

    function draw(room: Room, command: string, except?: number): void {
      record(room.board, command)
      for (const [student, seat] of present)
        if (seat.room === room && student !== except)
          seat.socket.emit(SocketEvent.CANVAS_CHANGE, { data: command })
    }

    function join(socket: Socket, { token, userId, roomId }: JoinOption): JoinAnswer {
      const student = sessions.studentOf(token)
      if (!student || userId !== `u-${student}` || !roomId) throw refusal(401, '登录已失效，请重新登录')
      if (!hasSeat(fields, student, `room-${roomId}`)) throw refusal(403, '这不是你的课堂')
      const room = (rooms[roomId] ??= newRoom(roomId))
      // A folder may hold rooms from before there were boards.
      room.board ??= newBoard()
      const { video, homework, shown } = attend(room, student)
      present.set(student, { socket, room })
      socket.data.student = student
      liveClass.joins.push({ student, room: roomId })
      liveClass.onJoin?.(student, roomId)
      store.changed('live-class')
      const { canvasData, ...canvas } = boardFor(room.board, student)
      return {
        video,
        homework,
        scratch: { status: shown },
        canvas,
        canvasData,
        roomStatus: recordFor(room, student),
      }
    }

    /** Takes a message of a student in class; what it returns is the answer. */
    function take(student: number, room: Room, event: string, data: unknown): object {
      if (control.keepsRequests) liveClass.messages.push({ student, event, data })
      if (event === SocketEvent.CHECK_ROOM_VERSION) return recordFor(room, student)
      store.changed('live-class')
      if (event === SocketEvent.VIDEO) {
        Object.assign(attend(room, student).video, data)
        liveClass.onVideo?.(student, data as Partial<VideoInfo>)
      }
      if (event === SocketEvent.HOMEWORK_CHANGE) Object.assign(attend(room, student).homework, data)
      if (event === SocketEvent.SCRATCH_CHANGE || event === SocketEvent.SCRATCH_SWITCH_CONFIRM)
        liveClass.onIdeChange?.(student, data as CaptureMessage | ScratchSwitchConfirm)
      if (event === SocketEvent.CANVAS_CHANGE) {
        const command = assistantCommand(room.board, student, (data as { data: string }).data, seat(student))
        if (!command) throw refusal(403, '老师还没有请你画画')
        draw(room, command, student)
        boardListeners.get(room)?.(command)
      }
      if (event !== SocketEvent.UPDATE_SIGNALLING) return { code: 0 }
      const items = data as SignallingStatusItem[]
      if (items.map(item => applyItem(room, student, item, now())).includes(true)) tellRoom(room, student)
      if (items.some(({ operation, data }) => operation === 'raiseHandStatus' && data === 1))
        liveClass.onHand?.(student, () => {
          changeStatus(room, student, { raiseHandStatus: 3 })
          if (present.has(student)) tell(student)
        })
      const record = recordFor(room, student)
      return { code: 0, data: { ...record, version: record.studentStatus?.version } }
    }

    sockets.io(classSocketPath, {
      enter(socket) {
        socket.on('disconnect', () => {
          const { student } = socket.data
          if (present.get(student)?.socket === socket) present.delete(student)
        })
        return (event, data) => {
          if (event === SocketEvent.JOIN) return { code: 0, data: join(socket, data) }
          const { student } = socket.data
          const seat = present.get(student)
          if (seat?.socket !== socket) throw refusal(403, '请先进入教室')
          return take(student, seat.room, event, data)
        }
      },
    })

    const liveClass: LiveClassControl = {
      joins: [],
      onJoin: undefined,
      onVideo: undefined,
      onHand: undefined,
      onIdeChange: undefined,
      messages: [],
      last: <Data>(wanted: SocketEvent, from?: number) =>
        liveClass.messages.findLast(
          ({ event, student }) => event === wanted && (from === undefined || student === from),
        )?.data as Data | undefined,
      ask: (student, event, data) => seat(student).socket.timeout(answerTimeout).emitWithAck(event, data),
      shareIde(student, change) {
        attend(seat(student).room, student).shown = change.status
        store.changed('live-class')
        return liveClass.ask(student, SocketEvent.SCRATCH_SWITCH, change)
      },
      setStatus(student, fields) {
        changeStatus(seat(student).room, student, fields)
        tell(student)
      },
      setRoom(student, lists) {
        const { room } = seat(student)
        changeLists(room, lists)
        tellRoom(room)
      },
      table: (student, change) => liveClass.setRoom(student, change(seat(student).room.lists)),
      reward(id, status) {
        const room = rooms[id]
        if (!room) return
        const others = room.lists.publicList.filter(other => other.id !== status.id)
        changeLists(room, { publicList: [...others, status] })
        store.changed('live-class')
        tellRoom(room)
      },
      joinBoard(student, hear) {
        const { room } = seat(student)
        boardListeners.set(room, hear)
        return {
          change(fields) {
            const { board } = room
            const wasOpen = board.isOpen
            Object.assign(board, fields)
            for (const [other, seat] of present) {
              if (seat.room !== room) continue
              const info = boardFor(board, other)
              if (board.isOpen === wasOpen)
                seat.socket.emit(SocketEvent.CANVAS_SWITCH_ROLE, { role: info.role })
              else seat.socket.emit(SocketEvent.CANVAS_SWITCH, info)
            }
          },
          draw: command => draw(room, command),
        }
      },
    }
    control.areas.liveClass = liveClass
  },
}
