import { reactive } from 'vue'

export type ToastLook = 'default' | 'success' | 'error'

/** What the bar at the top of the window shows. */
export const toast = reactive({
  visible: false,
  msg: '',
  type: 'default' as ToastLook,
  stays: false,
})

const usual = 3000
let hidden: (() => void) | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** Short notices that go away by themselves, one at a time. */
export const $vmessage = {
  /** One that stays for good has a button that closes it. Settles when the notice has gone, also when a newer one or `hide` has taken it away: callers go on then. */
  show(msg: string, type: ToastLook = 'default', duration = usual): Promise<void> {
    $vmessage.hide()
    const stays = duration === Infinity
    Object.assign(toast, { visible: true, msg, type, stays })
    if (!stays) timer = setTimeout($vmessage.hide, duration)
    return new Promise(done => (hidden = done))
  },
  info: (msg: string, duration = usual) => $vmessage.show(msg, 'default', duration),
  success: (msg: string, type: ToastLook = 'success', duration = usual) =>
    $vmessage.show(msg, type, duration),
  error: (msg: string, duration = usual) => $vmessage.show(msg, 'error', duration),
  hide(): void {
    clearTimeout(timer)
    toast.visible = false
    hidden?.()
    hidden = undefined
  },
}
