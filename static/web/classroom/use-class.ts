import { shallowRef } from 'vue'
import type { Chat } from './chat/chat'
import type { Connection } from './connection/connection'
import type { Film } from './film/film'
import type { Media } from './media/media'
import type { People } from './people/people'
import type { Questions } from './questions/questions'
import type { Room } from './room/room'
import type { Steering } from './steering/steering'
import type { CanvasSocket } from './whiteboard/canvas-socket'
import type { Work } from './workspace/work'

/** One owner for each subject of a class. Each may know those above it; what a lower one must know, it listens for. */
export interface ClassOwners {
  connection: Connection
  steering: Steering
  whiteboard: CanvasSocket
  media: Media
  chat: Chat
  people: People
  questions: Questions
  work: Work
  film: Film
  room: Room
}

/** A window has one class page. */
export const openClass = shallowRef<ClassOwners>()

/** For panels: `const { film, chat } = useClass()` names those that they need. */
export function useClass(): ClassOwners {
  if (!openClass.value) throw new Error('This page has no class')
  return openClass.value
}
