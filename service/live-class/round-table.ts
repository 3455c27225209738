import type { RoomLists } from '#common/school/class-socket'

/** What the teacher does at the round table, as a change of the room's lists. */
export type TableChange = (lists: RoomLists) => Partial<RoomLists>

export const roundTable = {
  /** These students sit down, in this order. */
  begin:
    (...rList: number[]): TableChange =>
    () => ({ rList, rIsRaiseMode: true, rRaiseList: [], rUnicomList: [], rBannedList: [], rCenterID: null }),
  end: (): TableChange => () => ({
    rList: [],
    rRaiseList: [],
    rUnicomList: [],
    rBannedList: [],
    rCenterID: null,
  }),
  /** Somebody has the floor: "u-" or "t-" and an id. */
  center:
    (rCenterID: string | null): TableChange =>
    () => ({ rCenterID }),
  /** The student has the microphone, and waits no longer. */
  connect:
    (student: number): TableChange =>
    ({ rRaiseList, rUnicomList }) => ({
      rRaiseList: rRaiseList.filter(({ userId }) => userId !== student),
      rUnicomList: [...rUnicomList, { userId: student }],
    }),
  disconnect:
    (student: number): TableChange =>
    ({ rUnicomList }) => ({ rUnicomList: rUnicomList.filter(({ userId }) => userId !== student) }),
  /** These students may not write. */
  mute:
    (...rBannedList: number[]): TableChange =>
    () => ({ rBannedList }),
} satisfies Record<string, (...values: never[]) => TableChange>
