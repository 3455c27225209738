import { emptyRoom, type RoomLists, type RoomStatusData } from '#common/school/class-socket'
import { Watched } from '../../class-window/watched'

/** What everybody in the class's room shares: the round table, the group voice chat, the teacher's screen. */
export class RoomStatus extends Watched implements RoomLists {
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

  constructor(readonly connection: { readonly me: { id?: number } }) {
    super()
  }

  get myId(): number {
    return Number(this.connection.me.id)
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

  take(record: RoomStatusData): void {
    for (const field of Object.keys(emptyRoom) as (keyof RoomLists)[])
      if (field in record) Object.assign(this, { [field]: record[field] ?? emptyRoom[field] })
    this.rRaiseList = this.rRaiseList.toSorted((a, b) => a.timeStamp - b.timeStamp)
  }
}
