/*
 * Describes the slide board to the page: when it shows, which parts of the class state it draws,
 * and how a new entry or an undo goes back into that state through the slide functions.
 */
import type { BoardEntry } from '#common/school/slide-board'
import type { AgoraWidget } from '../page-layers'
import SlideCanvas from './SlideCanvas.vue'
import { addHistory, undoOwn } from './slides'

export const boardWidget: AgoraWidget = {
  name: 'slideCanvas',
  component: SlideCanvas,
  shows: agora => agora.is_ppt_class,
  props: agora => ({
    src: agora.ppt_list[agora.current_ppt]?.src,
    ...agora.ppt_size,
    drawable: agora.could_draw,
    teacher: agora.ppt_history[agora.current_ppt] ?? [],
    own: agora.own_history,
    helpers: agora.helpers_history,
  }),
  events: agora => ({
    returnStroke: (entry: BoardEntry) => addHistory(agora, entry),
    returnUndo: () => undoOwn(agora),
  }),
}
