import { RoomChangeType } from '#common/school/class-socket'
import { Watched } from '../../../class-window/watched'
import { StudentStatusKey } from '../../../shell/vocabulary/classroom'
import type { Steering } from '../../steering/steering'

/** The round table, as the student takes part in it. Who sits there is one of the room's lists. */
export class RoundTable extends Watched {
  /** It stands on the page: the student has accepted the invitation. */
  isOpen = false

  constructor(readonly steering: Steering) {
    super()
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
