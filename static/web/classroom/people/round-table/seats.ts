import type { RoomLists } from '#common/school/class-socket'
import { RewardKind } from '../../../shell/vocabulary/classroom'

/** In percent of the table: how far a seat is from its left and its top. */
export interface SeatPlace {
  left: number
  top: number
}

/** Clockwise from the right of the teacher, who sits at the head. */
const places: readonly SeatPlace[] = [
  { left: 80, top: 14 },
  { left: 80, top: 47 },
  { left: 53, top: 72 },
  { left: 31, top: 72 },
  { left: 4, top: 47 },
  { left: 4, top: 14 },
]
export const tableSize = places.length

/** Whoever finds no place at the table sits in a row below it. */
export function placeOf(index: number, count: number): SeatPlace {
  const atTable = places[index]
  if (atTable) return atTable
  const step = Math.min(17, 80 / Math.max(1, count - tableSize - 1))
  return { left: 4 + (index - tableSize) * step, top: 101 }
}

/** The students at the table. Who is not in the class leaves the place empty, and nobody moves up. */
export function seatsOf<Member>(
  rList: readonly number[],
  getMember: (id: string) => Member | undefined,
): { index: number; member: Member }[] {
  return rList.flatMap((id, index) => {
    const member = getMember(`u-${id}`)
    return member ? [{ index, member }] : []
  })
}

type Queue = Pick<RoomLists, 'rIsRaiseMode' | 'rRaiseList' | 'rUnicomList'>

/** What the student's button for the microphone says; undefined: there is none. `place` counts from 1. */
export function microphoneOf(
  { rIsRaiseMode, rRaiseList, rUnicomList }: Queue,
  student: number,
): { state: 'idle' | 'queued' | 'speaking'; place?: number } | undefined {
  if (!rIsRaiseMode) return undefined
  const place = rRaiseList.findIndex(({ userId }) => userId === student) + 1
  if (place) return { state: 'queued', place }
  return { state: rUnicomList.some(({ userId }) => userId === student) ? 'speaking' : 'idle' }
}

/** Stars of the round table are seen to arrive; all others only change the number. */
export function starsFly(now: number | null, before: number | null, kind: number | null): boolean {
  return before !== null && Boolean(now) && now !== before && kind === RewardKind.roundtableDefault
}
