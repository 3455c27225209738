import { shallowReactive } from 'vue'
import { type JoinAnswer, SocketEvent } from '#common/school/class-socket'
import { type CanvasInfo, CanvasRoleEnum, CanvasStatusEnum } from '#common/school/drawing-board'
import type { ClassSocket, SubChannel } from '../connection/class-socket'
import type { SyncCanvas } from './sync-canvas'

/** Joins the open whiteboard to the teacher's. */
export class Whiteboard implements SubChannel {
  /** The open panel's board. */
  board: SyncCanvas | null = null
  readonly canvasInfo = shallowReactive<CanvasInfo>({
    canvasData: {},
    version: -1,
    status: CanvasStatusEnum.DEFAULT,
    fps: 10,
    role: CanvasRoleEnum.STUDENT,
  })

  constructor(readonly socket: ClassSocket) {
    socket.register(this)
  }

  /** The teacher explains slides. */
  get isOpen(): boolean {
    return this.canvasInfo.status !== CanvasStatusEnum.DEFAULT
  }

  init(): void {
    this.socket.on<Partial<CanvasInfo>>(SocketEvent.CANVAS_SWITCH, info => this.#merge(info))
    this.socket.on<{ data: string }>(SocketEvent.CANVAS_CHANGE, ({ data }) => this.board?.drawSignaling(data))
    this.socket.on<Pick<CanvasInfo, 'role'>>(SocketEvent.CANVAS_SWITCH_ROLE, ({ role }) => {
      this.canvasInfo.role = role
      this.#followRole()
    })
  }

  /** An open board lacks what was drawn since the connection was lost. */
  joinInit({ canvas, canvasData = {} }: JoinAnswer): void {
    this.#merge({ ...canvas, canvasData })
    this.#followRole()
    this.board?.init(canvasData)
  }

  sendCanvasSignalling(json: string): void {
    void this.socket.emit(SocketEvent.CANVAS_CHANGE, { data: json }, false)
  }

  #merge(info: Partial<CanvasInfo>): void {
    Object.assign(this.canvasInfo, info)
    if (info.status !== CanvasStatusEnum.DEFAULT) return
    // The other boards wait for the end of what the student is drawing.
    this.board?.setCanvasStatus(info.status)
    this.board = null
  }

  #followRole(): void {
    const { role } = this.canvasInfo
    this.board?.setCanvasRole(role)
    this.board?.setCanvasStatus(
      role === CanvasRoleEnum.ASSISTANT ? CanvasStatusEnum.ALL : CanvasStatusEnum.SYNC_SNAPSHOT,
    )
  }
}
