import { markRaw } from 'vue'
import type { BoardEntry } from '#common/school/slide-board'
import { OwnStrokes } from './own-strokes'
import type SlideCanvas from './SlideCanvas.vue'

/**
 * What the page knows of the slides and of what is drawn on them. Lists of strokes are replaced, never changed. The names
 * are ours.
 */
export interface BoardFields {
  is_ppt_class: boolean
  /** The student draws along. */
  could_draw: boolean
  /** `extra`: the teacher has added it during the lesson. */
  ppt_list: { src: string; extra?: boolean }[]
  current_ppt: number
  ppt_size: { width: number; height: number }
  /** The teacher's strokes on each slide. */
  ppt_history: BoardEntry[][]
  /** The student's strokes on the open slide, and those of the other helpers by their ids. */
  own_history: BoardEntry[]
  helpers_history: Record<string, BoardEntry[]>
  own_strokes: OwnStrokes
  /** Run while strokes may still follow: the student's, the teacher's. */
  own_timer: ReturnType<typeof setTimeout> | undefined
  teacher_timer: ReturnType<typeof setTimeout> | undefined
  /** Runs from the first question for earlier strokes on. */
  history_timer: ReturnType<typeof setTimeout> | undefined
}

export function newBoardFields(): BoardFields {
  return {
    is_ppt_class: false,
    could_draw: false,
    ppt_list: [{ src: '' }],
    current_ppt: 0,
    ppt_size: { width: 1000, height: 562 },
    ppt_history: markRaw([]),
    own_history: markRaw([]),
    helpers_history: markRaw({}),
    own_strokes: markRaw(new OwnStrokes()),
    own_timer: undefined,
    teacher_timer: undefined,
    history_timer: undefined,
  }
}

export interface BoardWidgets {
  slideCanvas?: InstanceType<typeof SlideCanvas>
}
