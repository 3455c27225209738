import { shallowRef } from 'vue'
import type { Room, RoomOwners } from './room/room'

/** One owner for each subject of a class. Each may know those above it; what a lower one must know, it listens for. */
export interface ClassOwners extends RoomOwners {
  room: Room
}

/** A window has one class page. */
export const openClass = shallowRef<ClassOwners>()

/** For panels: `const { film, chat } = useClass()` names those that they need. */
export function useClass(): ClassOwners {
  if (!openClass.value) throw new Error('This page has no class')
  return openClass.value
}
