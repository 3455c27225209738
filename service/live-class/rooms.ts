import {
  emptyRoom,
  type GroupChatMember,
  newStatus,
  RoomChangeType,
  type RoomLists,
  type RoomStatusData,
  type SignallingStatusItem,
  type SnapshotStatus,
  type StudentStatusRecord,
} from '#common/school/class-socket'
import { isNumber, perhaps, recordOf } from '#common/shape'
import { type Board, newBoard } from './board'

/** What the class server keeps of one student in one room. */
export interface Attendance {
  status: StudentStatusRecord
  /** The newest record of the lesson's video and of the course work. */
  video: { version?: number }
  homework: { version?: number }
  /** Whose IDE is shown. */
  shown?: SnapshotStatus
}

export interface Room {
  lists: RoomLists
  students: Record<number, Attendance>
  board: Board
}

export function newRoom(id: number): Room {
  return { lists: { ...emptyRoom, groupId: `room-${id}` }, students: {}, board: newBoard() }
}

export function attend(room: Room, student: number): Attendance {
  room.students[student] ??= { status: { ...newStatus, version: 1 }, video: {}, homework: {} }
  return room.students[student]
}

/** The student's own status and everybody's lists, as they travel. */
export function recordFor(room: Room, student: number): RoomStatusData {
  return { ...room.lists, studentStatus: attend(room, student).status }
}

/** Clients pass over a record that is not newer, so every change raises the version of all whom it reaches. */
export function changeLists(room: Room, lists: Partial<RoomLists>): void {
  Object.assign(room.lists, lists)
  for (const { status } of Object.values(room.students)) status.version++
}

export function changeStatus(room: Room, student: number, fields: Partial<StudentStatusRecord>): void {
  const { status } = attend(room, student)
  Object.assign(status, fields, { version: status.version + 1 })
}

/** It reaches everybody in the room. */
const isGroupChatData = recordOf<Pick<GroupChatMember, 'autoCheckCamera' | 'autoCheckMic'>>({
  autoCheckCamera: perhaps(isNumber),
  autoCheckMic: perhaps(isNumber),
})

/** Carries out what a student has sent; true when it concerns the whole room. */
export function applyItem(room: Room, student: number, item: SignallingStatusItem, now: number): boolean {
  const { rRaiseList, groupChatList } = room.lists
  const waiting = rRaiseList.filter(({ userId }) => userId !== student)
  if (item.type === RoomChangeType.RSC) {
    const raised = item.operation === 'raiseHandStatus' && item.data === 1
    changeStatus(room, student, {
      [item.operation]: item.data,
      ...(raised ? { raiseHandTime: now / 1000 } : {}),
    })
    return false
  }
  // Who asks again keeps the place in the queue.
  const queued = rRaiseList.find(({ userId }) => userId === student)
  if (item.operation === 'addGroupRaise')
    changeLists(room, { rRaiseList: [...waiting, queued ?? { userId: student, timeStamp: now }] })
  else if (item.operation === 'removeGroupRaise') changeLists(room, { rRaiseList: waiting })
  else if (item.operation === 'addGroupChat') {
    const others = groupChatList.filter(({ id }) => id !== student)
    const { autoCheckCamera, autoCheckMic } = isGroupChatData(item.data) ? item.data : {}
    const entry = { id: student, auto_check_camera: autoCheckCamera, auto_check_mic: autoCheckMic }
    changeLists(room, { groupChatList: [...others, entry] })
  } else return false
  return true
}
