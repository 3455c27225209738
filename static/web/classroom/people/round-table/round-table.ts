import { RoomChangeType } from '#common/school/class-socket'
import { classKeys } from '../../../class-window/class-keys'
import { Watched } from '../../../class-window/watched'
import { StudentStatusKey } from '../../../shell/vocabulary/classroom'
import type { Steering } from '../../steering/steering'

/** The round table, as the student takes part in it. Who belongs to it is one of the room's lists. */
export class RoundTable extends Watched {
  /** The student is asked to come. */
  invites = false

  constructor(readonly steering: Steering) {
    super()
    // A record can leave the lists as they are.
    steering.events.on('record', record => 'rList' in record && this.follow())
  }

  /** Whoever has accepted is at the table again after a reload. */
  private follow(): void {
    if (!this.steering.belongsToTable) this.leave()
    else if (classKeys.atRoundTable.read()) this.join()
    else this.invites = !this.steering.atTable
  }

  join(): void {
    classKeys.atRoundTable.write(true)
    this.invites = false
    this.steering.atTable = true
  }

  leave(): void {
    this.close()
    classKeys.atRoundTable.forget()
  }

  /** On this page. Another one of the student may go on there. */
  close(): void {
    this.invites = false
    this.steering.atTable = false
  }

  askForMicrophone(): Promise<void> {
    return this.tell(StudentStatusKey.addGroupRaise)
  }

  withdraw(): Promise<void> {
    return this.tell(StudentStatusKey.removeGroupRaise)
  }

  private tell(operation: StudentStatusKey): Promise<void> {
    return this.steering.tell(RoomChangeType.RRC, operation, [this.steering.roomStatus.myId])
  }
}
