import type { Socket } from 'socket.io'
import { type AgoraSocketEvent, AgoraSocketEvents as events } from '#common/school/second-class'
import type {
  AddedSlide,
  BoardEntry,
  HelpersHistory,
  TeacherCache,
  TeacherHistory,
} from '#common/school/slide-board'
import { classIdIn } from './class-id'

/** What the class server keeps of a lesson's slides. */
export interface Slides {
  current: number
  /** By slide. */
  teacher: BoardEntry[][]
  /** JSON text of each list, by helper and slide. Who has ever helped has an entry: the last stroke may come late. */
  helpers: Record<string, Record<number, string>>
  /** Pictures of those that the teacher has added. */
  added: string[]
}

export function newSlides(): Slides {
  return { current: 0, teacher: [], helpers: {}, added: [] }
}

/** Answers who comes in or asks for drawings; keeps what a helper has drawn, and tells the others. */
export function answerSlides(
  slides: Slides,
  from: string,
  socket: Pick<Socket, 'emit' | 'to'>,
  event: AgoraSocketEvent,
  data: object,
): void {
  const { added, current, helpers, teacher } = slides
  if (event === events.STU_JOIN) {
    for (const [index, src] of added.entries())
      socket.emit(events.PPT_PAGE_CHANGED, { id: from, src, index } satisfies AddedSlide)
  } else if (event === events.SYNC_PPT_HISTORY) {
    const history = Array.from(teacher, strokes => JSON.stringify(strokes ?? null))
    const cache = JSON.stringify({ current, history } satisfies TeacherCache)
    socket.emit(event, { id: from, cache } satisfies TeacherHistory)
  } else if (event === events.SYNC_HELPERS_HISTORY) {
    const cache = Object.entries(helpers).map(([id, lists]) => ({ id, cache: JSON.stringify(lists) }))
    socket.emit(event, { id: from, role: 'student', page: current, cache } satisfies HelpersHistory)
  } else if (event === events.HELPER_CANVAS_UPDATE && helpers[from]) {
    const { index, info } = data as { index: number; info: string }
    helpers[from][index] = info
    socket.to(`class-${classIdIn(data)}`).emit(event, { id: from })
  }
}
