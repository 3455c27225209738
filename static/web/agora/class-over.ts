import type { AgoraClass } from './agora-class'
import { leavePPTClass } from './board/slides'
import { endTesting } from './device-test/testing'
import { unloadVideo } from './lesson/course-video'
import { closeRest } from './lesson/rest'
import { closeOwnMedia } from './media/own-media'
import { quitRoundTable } from './round-table/membership'

/** The lesson has ended. The IDE stays open; nothing leaves on the class socket any more. */
export function classIsOver(agora: AgoraClass): void {
  if (agora.is_over) return
  leavePPTClass(agora)
  agora.is_over = true
  agora.isSharing = false
  agora.ready_to_class_pop = false
  agora.class_begins_pop = false
  agora.widgets.timer?.close()
  closeRest(agora)
  unloadVideo(agora)
  endTesting(agora)
  quitRoundTable(agora)
  void closeOwnMedia(agora)
  void agora.RTM.client?.leaveChannel()
}
