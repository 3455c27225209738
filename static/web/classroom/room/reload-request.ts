import { SocketEvent } from '#common/school/class-socket'
import { $msgBox } from '../../shell/services/message-box'
import type { ClassSocket, SubChannel } from '../connection/class-socket'

/** Seconds after which the page is loaded anew without the student's answer. */
export const autoClose = 5

/** Lets the teacher load the student's page anew, also when messages do not come through. */
export class ReloadRequest implements SubChannel {
  constructor(
    readonly socket: ClassSocket,
    readonly reload: () => Promise<void>,
  ) {}

  init(): void {
    this.socket.on<{ data?: { type?: string } } | undefined>(SocketEvent.COMMAND_MSG, async command => {
      if (command?.data?.type !== 'reload') return
      const notice = {
        title: '提示',
        msg: '老师要刷新你的页面，请点击确认按钮',
        confirmButtonText: '确认',
        autoClose,
        // Another box could stand there for ever.
        isUnshift: true,
      }
      await $msgBox.alert(notice).catch(() => {})
      await this.reload()
    })
  }
}
