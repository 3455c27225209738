import type { MediaKind } from '#common/school/media-room'

/** What each student in the room may receive of the own person. Teachers and whoever helps them receive everything. */
export type Audience = (student: string) => readonly MediaKind[]
