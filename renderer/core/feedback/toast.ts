import { reactive } from 'vue'

export type MessageType = 'success' | 'error' | 'warning' | 'info'

/** What the one toast of the page shows. */
export const toast = reactive({ visible: false, type: 'success' as MessageType, msg: '' })

const usual = 3000
let timer: ReturnType<typeof setTimeout> | undefined

const show = (type: MessageType) => (msg: string, time?: number) => $message.message({ type, msg, time })

/** Short notices that go away by themselves. A new one takes the place of the old one, whose promise stays open. */
export const $message = {
  /** Settles when the notice has had its time. */
  message({
    type = 'success',
    msg,
    time,
  }: {
    type?: MessageType
    msg: string
    time?: number
  }): Promise<void> {
    clearTimeout(timer)
    Object.assign(toast, { visible: true, type, msg })
    return new Promise(done => {
      timer = setTimeout(() => {
        toast.visible = false
        done()
      }, time || usual)
    })
  },
  success: show('success'),
  error: show('error'),
  warning: show('warning'),
  info: show('info'),
  close(): void {
    clearTimeout(timer)
    toast.visible = false
  },
}
