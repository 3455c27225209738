import { now } from '#common/clock'
import { RoomChangeType, type SignallingStatusItem } from '#common/school/class-socket'
import { $Ajax } from '../../shell/server-api'
import { useScratchStore } from '../../shell/stores/scratch'
import {
  NoticeScope,
  RaiseHandState,
  type RewardKind,
  StudentStatusKey,
} from '../../shell/vocabulary/classroom'
import type { SocketController } from '../connection/class-socket'

/** What the student tells the room. */
export class SignallingMsg {
  constructor(readonly scratchController: SocketController) {}

  /** Fails when the server has not taken the changes, also for want of a connection. */
  async sendUpdateStatus(list: SignallingStatusItem[]): Promise<void> {
    const { socket, user } = this.scratchController
    if (!socket) throw new Error('no connection')
    const userId = `u-${user.id}`
    await socket.signallingSocket.updateSignallingStatus(list.map(item => ({ ...item, userId })))
  }

  /** The hand goes up at once, and down again when the server has not seen it. */
  async setRaiseHandStatus(state: RaiseHandState): Promise<void> {
    const controller = this.scratchController
    const raised = () => state === RaiseHandState.start && controller.raiseHandStatus === state
    controller.raiseHandStatus = state
    try {
      await this.send(RoomChangeType.RSC, StudentStatusKey.raiseHandStatus, state)
    } catch (failure) {
      if (raised()) controller.raiseHandStatus = RaiseHandState.disconnect
      throw failure
    }
    if (raised()) controller.raisedAt = now() / 1000
    controller.startRaiseHandTime()
  }

  /** Asks for the microphone at the round table. */
  robMick(): Promise<void> {
    const { myId } = this.scratchController.roomStatus
    return this.send(RoomChangeType.RRC, StudentStatusKey.addGroupRaise, [myId])
  }

  cancelRobMick(): Promise<void> {
    const { myId } = this.scratchController.roomStatus
    return this.send(RoomChangeType.RRC, StudentStatusKey.removeGroupRaise, [myId])
  }

  /** A report, as the next: what does not get through is told again at the next join. */
  async changeImStatus(state: 'Login' | 'Logout'): Promise<void> {
    await this.send(RoomChangeType.RSC, StudentStatusKey.imState, state).catch(() => {})
  }

  async sendGroupChat(): Promise<void> {
    const { roomStatus, deviceStatus } = this.scratchController
    const entry = {
      id: roomStatus.myId,
      autoCheckCamera: deviceStatus.auto_check_camera ? 1 : 0,
      autoCheckMic: deviceStatus.auto_check_mic ? 1 : 0,
    }
    await this.send(RoomChangeType.RPC, StudentStatusKey.addGroupChat, entry).catch(() => {})
  }

  /**
   * Reward stars for the student alone.
   * @param reason what they are for: asked for again after a lost answer or a reload, it brings them once
   */
  grantIntegrals(kind: RewardKind, reason: string) {
    const { roomStatus, roomId } = this.scratchController
    const { study_schedule } = useScratchStore()
    return $Ajax.GiveIntegrals({
      add_user_id_list: [roomStatus.myId],
      room_id: roomId,
      role_type: kind,
      course_id: Number(study_schedule?.course_id),
      notice_type: NoticeScope.only,
      request_id: `${study_schedule?.id}-${reason}`,
    })
  }

  private send(type: RoomChangeType, operation: StudentStatusKey, data: unknown): Promise<void> {
    return this.sendUpdateStatus([{ type, operation, data }])
  }
}
