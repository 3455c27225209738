import { shallowRef } from 'vue'
import { DialogQueue, type DialogRequest, type DialogView } from '#common/dialog-queue'

export interface MessageBoxOption extends DialogRequest {
  /** "alert" has no cancel button; "background-blue" is another look. */
  type?: 'default' | 'alert' | 'confirm' | 'background-blue'
  title?: string
  msg?: string
  confirmButtonText?: string
  cancelButtonText?: string
  /** Shows a close mark in the header. */
  closeVisible?: boolean
  /** What it asks for takes the student out, or something away. */
  danger?: boolean
}

type DrawnBox = Required<Omit<MessageBoxOption, 'isUnshift' | 'signal'>>

const defaults = {
  type: 'default',
  title: '',
  msg: '',
  confirmButtonText: '确定',
  cancelButtonText: '取消',
  closeVisible: false,
  danger: false,
  autoClose: 0,
} satisfies MessageBoxOption

export const box = shallowRef<DialogView<DrawnBox>>({
  visible: false,
  request: undefined,
  countdown: 0,
})

export const boxQueue = new DialogQueue<DrawnBox>({
  pause: 500,
  draw: view => {
    box.value = view
  },
  refusal: how => new Error(how),
})

/** Questions to the student, one after the other. They fail with "cancel" or "close", an alert never. */
export const $msgBox = {
  show: (option: MessageBoxOption = {}): Promise<void> => boxQueue.ask({ ...defaults, ...option }),
  alert: (option: MessageBoxOption): Promise<void> => $msgBox.show({ ...option, type: 'alert' }),
  confirm: (option: MessageBoxOption): Promise<void> => $msgBox.show({ ...option, type: 'confirm' }),
  themeColor: (option: MessageBoxOption): Promise<void> => $msgBox.show(option),
  hide: (): void => boxQueue.hide(),
}

/** Whether the student says yes. */
export function agrees(question: MessageBoxOption): Promise<boolean> {
  return $msgBox.show(question).then(
    () => true,
    () => false,
  )
}

/** How the student answers a question with two buttons. */
export function answerTo(question: MessageBoxOption): Promise<'confirm' | 'cancel' | 'close'> {
  return $msgBox.confirm(question).then(
    () => 'confirm',
    ({ message }) => message,
  )
}
