import { type PythonSwitch, SnapshotStatus, SocketEvent } from '#common/school/class-socket'
import type { ClassSocket, SubChannel } from '../connection/class-socket'
import type { Work } from './work'

/** In a Python class the teacher only switches what the page works on. */
export class PyShareSocket implements SubChannel {
  readonly pythonInfo = { status: SnapshotStatus.default }

  constructor(
    readonly work: Work,
    readonly socket: ClassSocket,
  ) {}

  init(): void {
    this.socket.on<PythonSwitch>(SocketEvent.PYTHON_SWITCH, ({ status, projectUrl, userId }) => {
      const { work } = this
      if (status === SnapshotStatus.synsnapshot) work.above.chat.isOpen = false
      this.pythonInfo.status = status
      work.setPythonMode({
        mode: status === SnapshotStatus.default ? 'classRoom' : 'afterClass',
        homeWorkId: projectUrl,
        hasTask: work.hasTask,
      })
      void this.socket.emit(SocketEvent.PYTHON_SWITCH_CONFIRM, { userId, status }, false)
    })
  }
}
