/*
 * Lets the teacher switch the page of a Python class: a single socket event updates the kept
 * status, sets the controller's mode and homework, and is then confirmed to the server.
 */
import { type PythonSwitch, SnapshotStatus, SocketEvent } from '#common/school/class-socket'
import type { ClassSocket, SocketController, SubChannel } from '../connection/class-socket'

/** In a Python class the teacher only switches what the page works on. */
export class PyShareSocket implements SubChannel {
  readonly pythonInfo = { status: SnapshotStatus.default }

  /**
   * Only stores its arguments; no switch is heard before init has run.
   */
  constructor(
    readonly scratchController: SocketController,
    readonly socket: ClassSocket,
  ) {}

  init(): void {
    this.socket.on<PythonSwitch>(SocketEvent.PYTHON_SWITCH, ({ status, projectUrl, userId }) => {
      const controller = this.scratchController
      if (status === SnapshotStatus.synsnapshot) controller.setImVisible(false)
      this.pythonInfo.status = status
      controller.setSwitchPatterne?.({
        mode: status === SnapshotStatus.default ? 'classRoom' : 'afterClass',
        homeWorkId: projectUrl,
        submitHomeworkButton: controller.submitHomeworkButton,
      })
      // Goes out after the mode is set, and carries back the userId and status that came.
      void this.socket.emit(SocketEvent.PYTHON_SWITCH_CONFIRM, { userId, status }, false)
    })
  }
}
