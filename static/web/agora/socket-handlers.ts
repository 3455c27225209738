/*
 * Connects the events of the class server with the functions that carry them out. Each handler
 * gets the class first and then what the event brings. Most rows only name a function from another
 * module; the ones written out here add a check or an order of steps.
 */
import { AgoraSocketEvents } from '#common/school/second-class'
import { $Ajax } from '../shell/server-api'
import type { AgoraClass } from './agora-class'
import {
  addNewPPTPage,
  connectionBack,
  connectionLost,
  pptMembersChanged,
  removeTempPPT,
  studentsCanvasUpdate,
  synchronizedHelpersHistory,
  synchronizedPPTHistory,
  updateCanvas,
} from './board/slides'
import { classIsOver } from './class-over'
import type { SocketHandlers } from './class-socket'
import { lessonIsBack } from './commands'
import { studentRecord } from './course-info'
import { askForStatus } from './device-test/testing'
import { resendData } from './lesson/course-video'
import { rest } from './lesson/rest'
import { synchronizedAllStatus } from './lesson/resync'
import { noted } from './noted'

/** What the class server tells the page, one row for each event. */
export const socketHandlers: SocketHandlers = {
  async [AgoraSocketEvents.SYNC_ALL_STATUS](agora, { id, cache }: { id: string; cache: string }) {
    // The status can be meant for another student, and then nothing here may change.
    if (id !== agora.me.id) return
    agora.awaits_status = false
    // The cached status has to be in place before the lesson is declared to be back.
    await synchronizedAllStatus(agora, cache)
    lessonIsBack(agora)
  },
  [AgoraSocketEvents.CLASS_OVER]: classIsOver,
  [AgoraSocketEvents.TEACHER_JOIN]: async agora => {
    // The temporary slides are removed only after the resending has finished.
    await resendData(agora)
    await removeTempPPT(agora)
  },
  [AgoraSocketEvents.REST_TIME_UPDATE]: rest,
  [AgoraSocketEvents.STU_JOIN]: newClassMatesJoin,
  connect(agora) {
    connectionBack(agora)
    askForStatus(agora)
  },
  disconnect: connectionLost,
  [AgoraSocketEvents.PPT_CANVAS_UPDATE]: updateCanvas,
  [AgoraSocketEvents.SYNC_PPT_HISTORY]: synchronizedPPTHistory,
  [AgoraSocketEvents.SYNC_HELPERS_HISTORY]: synchronizedHelpersHistory,
  [AgoraSocketEvents.HELPER_CANVAS_UPDATE]: studentsCanvasUpdate,
  [AgoraSocketEvents.PPT_HELPERS_STATUS]: pptMembersChanged,
  [AgoraSocketEvents.PPT_PAGE_CHANGED]: addNewPPTPage,
}

/** Somebody comes in, perhaps one whom the class did not have at its start. */
async function newClassMatesJoin(agora: AgoraClass, member: string): Promise<void> {
  // A function and not a value, because it is asked twice. The same member may be added while the
  // request runs, and without the second check would stand in the list twice.
  const isKnown = () => agora.students.some(({ id }) => id === member)
  if (isKnown()) return
  // Without an answer `users` is empty, so nobody is found and the list stays as it is.
  const { users = [] } = (await noted('同学', $Ajax.GetClassInfo({ params: {} }))) ?? {}
  const found = users.map(studentRecord).find(({ id }) => id === member)
  if (found && !isKnown()) agora.students.push(found)
}
