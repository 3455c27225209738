import { AgoraSocketEvents } from '#common/school/second-class'
import { leaveUnasked } from '../class-window/block-ide'
import { closeAfterQuestion } from '../class-window/close-question'
import { saveWork } from '../class-window/save-work'
import { closeWindow } from '../shell/desktop-window'
import type { AgoraClass } from './agora-class'
import { finishOwnStrokes } from './board/slides'
import { emitWhileConnected } from './class-socket'

/** So long the last messages have to leave. */
const quitPause = 200

/** Says goodbye on all sides, once. */
export function quit(agora: AgoraClass): void {
  if (agora.has_left) return
  agora.has_left = true
  finishOwnStrokes(agora)
  void agora.RTM.client?.logout()
  emitWhileConnected(agora, AgoraSocketEvents.STU_LEAVE, { id: agora.course_info.class_id })
}

async function quitInTime(agora: AgoraClass): Promise<void> {
  quit(agora)
  await new Promise(done => setTimeout(done, quitPause))
}

/** Loads the page anew, with the open project as it is. If that cannot be kept, the student decides. */
export async function reloadPage(agora: AgoraClass): Promise<void> {
  const { ide } = agora
  if (ide && (await saveWork(() => ide.saveLocalProject(), { isLast: true })) === undefined) return
  leaveUnasked()
  await quitInTime(agora)
  location.reload()
}

/** The student wants to close the window: asks about class and open work first. */
export function leaveWindow(agora: AgoraClass): void {
  const place = { inClass: !agora.is_over, quitClass: () => quitInTime(agora) }
  if (agora.ide) void closeAfterQuestion(agora.ide, place)
  else closeWindow()
}
