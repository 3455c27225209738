import { Watched } from '../../class-window/watched'

/** What the teacher sets: who sits at the round table, and whom the teacher talks with. */
export class Steering extends Watched {
  /** Ids of everybody who has a place at the round table. */
  tableMembers: string[] = []
  /** The student sits there. */
  atTable = false
  /** The teacher talks with this student alone. */
  talksAlone = false
}
