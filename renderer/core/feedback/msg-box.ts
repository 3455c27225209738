import { type ShallowRef, shallowRef } from 'vue'
import { DialogQueue, type DialogRequest, type DialogView } from '#common/dialog-queue'
import { studentStay } from './student-stay'

export interface MsgBoxRequest extends DialogRequest {
  type?: 'confirm' | 'alert'
  title?: string
  msg?: string
  confirmButtonText?: string
  cancelButtonText?: string
  /** What it confirms takes something away. */
  danger?: boolean
  /** Shows the close mark in the header. */
  closeVisible?: boolean
  animation?: string
  /** It is about the computer, whoever sits there. All others go with the student, as if refused. */
  forEverybody?: boolean
  /** The open device check asks it, and stays below it. */
  ofDeviceCheck?: boolean
}

const defaults = {
  type: 'confirm',
  title: '',
  msg: '',
  confirmButtonText: '确定',
  cancelButtonText: '取消',
  closeVisible: false,
  animation: 'bounce',
} satisfies MsgBoxRequest

export interface MsgBox {
  view: ShallowRef<DialogView<MsgBoxRequest>>
  /** Settles when the student confirms. A refused confirmation fails; an alert that is closed stays open. */
  show(request?: MsgBoxRequest): Promise<void>
  alert(request: MsgBoxRequest): Promise<void>
  confirm(request: MsgBoxRequest): Promise<void>
  _confirm(): void
  cancel(): void
}

/**
 * Message boxes with a queue of their own; `MsgBox.vue` draws them.
 * @param stay how long their questions have somebody to answer them
 */
export function createMsgBox(stay?: () => AbortSignal): MsgBox {
  const view = shallowRef<DialogView<MsgBoxRequest>>({ visible: false, request: undefined, countdown: 0 })
  const queue = new DialogQueue<MsgBoxRequest>({
    pause: 800,
    draw: next => {
      view.value = next
    },
  })
  const show = (request: MsgBoxRequest = {}) =>
    queue.ask({
      ...defaults,
      signal: request.forEverybody ? undefined : stay?.(),
      ...request,
    })
  return {
    view,
    show,
    alert: request => show({ ...request, type: 'alert' }),
    confirm: request => show({ ...request, type: 'confirm' }),
    _confirm: () => queue.confirm(),
    cancel: () => queue.cancel(),
  }
}

export const $msgBox = createMsgBox(studentStay)

/** Whether the student says yes. */
export function agrees(question: MsgBoxRequest): Promise<boolean> {
  return $msgBox.confirm(question).then(
    () => true,
    () => false,
  )
}
