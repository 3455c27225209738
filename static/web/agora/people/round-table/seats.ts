import type { ClassStudent, ClassTeacher } from '#common/school/second-class'

/** A place at the round table. */
export interface RoundSeat {
  id: string
  /** The large place in the middle; exactly one is. */
  isMain: boolean
  /** Counted from 1; the middle is the last. */
  screen_id: number
}

type Person = Pick<ClassStudent, 'id' | 'onlineStatus'>

/**
 * Everybody who sits there: students in the order of the class, then the teacher. Who has the middle keeps it; when
 * that student has gone, the teacher takes it.
 */
export function seatsOf(
  students: Person[],
  table: string[],
  teacher: Pick<ClassTeacher, 'id'>,
  centre: string,
): RoundSeat[] {
  const sitting = students.filter(({ id, onlineStatus }) => onlineStatus && table.includes(id))
  const ids = [...sitting.map(({ id }) => id), teacher.id]
  const main = ids.includes(centre) ? centre : teacher.id
  return [...ids.filter(id => id !== main), main].map((id, index) => ({
    id,
    isMain: id === main,
    screen_id: index + 1,
  }))
}

/** The member and whoever has the middle change places. */
export function withCentre(seats: RoundSeat[], member: string): RoundSeat[] {
  const main = seats.find(({ isMain }) => isMain)
  const next = seats.find(({ id }) => id === member)
  if (!main || !next || main === next) return seats
  return seats
    .map(seat => {
      if (seat === main) return { ...seat, isMain: false, screen_id: next.screen_id }
      return seat === next ? { ...seat, isMain: true, screen_id: main.screen_id } : seat
    })
    .sort((a, b) => a.screen_id - b.screen_id)
}

/** Middle of a seat, in percent of the table: half of the others left of the large place, half right of it. */
export function placeOf({ isMain, screen_id }: RoundSeat, count: number): { left: number; top: number } {
  if (isMain) return { left: 50, top: 46 }
  const isLeft = screen_id % 2 === 1
  const rows = isLeft ? Math.ceil((count - 1) / 2) : Math.floor((count - 1) / 2)
  const row = Math.ceil(screen_id / 2)
  return { left: isLeft ? 15 : 85, top: ((row - 0.5) / rows) * 92 }
}
