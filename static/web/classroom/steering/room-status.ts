import { emptyRoom, type RoomLists, type RoomStatusData } from '#common/school/class-socket'
import type { SocketController } from '../connection/class-socket'

/** What everybody in the class's room shares: the round table, the group voice chat, the teacher's screen. */
export class RoomStatus implements RoomLists {
  groupId = emptyRoom.groupId
  isGroupChat = emptyRoom.isGroupChat
  extData = emptyRoom.extData
  rList = emptyRoom.rList
  rCenterID = emptyRoom.rCenterID
  rUnicomList = emptyRoom.rUnicomList
  rRaiseList = emptyRoom.rRaiseList
  rIsRaiseMode = emptyRoom.rIsRaiseMode
  rBannedList = emptyRoom.rBannedList
  screenShareList = emptyRoom.screenShareList
  groupChatList = emptyRoom.groupChatList
  publicList = emptyRoom.publicList
  /** The round table is open on this page. */
  roundtableVisible = false

  constructor(readonly scratchController: SocketController) {}

  get myId(): number {
    return Number(this.scratchController.user.id)
  }

  /** The student sits at the round table. */
  get roundTableModel(): boolean {
    return this.rList.includes(this.myId)
  }

  get isTeacherCenter(): boolean {
    return this.roundTableModel && this.rCenterID === this.scratchController.receiver?.id
  }

  /** The student waits for the microphone. */
  get isInRRaiseList(): boolean {
    return this.rRaiseList.some(({ userId }) => userId === this.myId)
  }

  /** The student has the microphone. */
  get isInRUnicomList(): boolean {
    return this.rUnicomList.some(({ userId }) => userId === this.myId)
  }

  get isInRBannedList(): boolean {
    return this.rBannedList.includes(this.myId)
  }

  /** The student sees the teacher's screen. */
  get teacherScreenShare(): boolean {
    return this.screenShareList.includes(this.myId)
  }

  syncStatus(record: RoomStatusData): void {
    const controller = this.scratchController
    for (const field of Object.keys(emptyRoom) as (keyof RoomLists)[])
      if (field in record) Object.assign(this, { [field]: record[field] ?? emptyRoom[field] })
    this.rRaiseList = this.rRaiseList.toSorted((a, b) => a.timeStamp - b.timeStamp)
    if (this.roundTableModel) controller.setStudentAudioStatus(this.isInRUnicomList)
    const own = this.publicList.find(({ id }) => id === this.myId)
    controller.integrals = own?.integrals ?? 0
    controller.roleType = own?.roleType ?? 0
    controller.integralsSkip = own?.integralsSkip ?? null
    if (!controller.inClass) this.rList = []
  }
}
