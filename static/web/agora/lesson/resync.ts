/*
 * Brings a freshly loaded page back to where the class stands. The server's cache is parsed once
 * and handed to a fixed row of steps, each awaited before the next, which write into the shared
 * class state. The order matters: a main question reopens only if the course step before it has
 * left no video incoming.
 */
import type { ClassStatusCache } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import type { AgoraClass } from '../agora-class'
import { synchronizedHelpersStatus, synchronizedPPTCanvas } from '../board/resync'
import { classIsBegin } from '../notices'
import { synchronizedRoundTable, synchronizedRoundTableMic } from '../round-table/resync'
import { isDone, watchVideoAndDoExercise } from './course-video'
import { reopenMainQuestion } from './questions'
import { restoreStars } from './stars'
import { sortStops } from './stops'

type Step = (agora: AgoraClass, cache: ClassStatusCache) => unknown

/** What a page takes over from the class server that was loaded anew, in this order. */
const steps: Step[] = [
  (agora, cache) => cache[agora.me.id]?.class_is_begin && classIsBegin(agora),
  restoreStars,
  synchronizedCourseProgress,
  reopenMainQuestion,
  synchronizedPPTCanvas,
  synchronizedHelpersStatus,
  synchronizedRoundTable,
  synchronizedRoundTableMic,
]

export async function synchronizedAllStatus(agora: AgoraClass, cache: string): Promise<void> {
  const entries: ClassStatusCache = JSON.parse(cache)
  for (const step of steps) await step(agora, entries)
}

function synchronizedCourseProgress(agora: AgoraClass, cache: ClassStatusCache): void {
  // A video already opened on this page wins over the remembered one.
  if (agora.course_video_incoming) return
  const { video } = cache[agora.me.id] ?? {}
  // Its beginning is told to nobody.
  if (!video?.current_time) {
    watchVideoAndDoExercise(agora, classKeys.film.read())
    return
  }
  const { current_time, farest_time, next_questions_id, video_id } = video
  const { pauses = [] } = agora.course_info.video.find(({ id }) => String(id) === String(video_id)) ?? {}
  // Perhaps the teacher has gone on meanwhile.
  const goesOn = classKeys.waitingCommands.read()?.some(({ type }) => type.includes('继续上课'))
  // Only the question the server names as next can be passed, and it must have the same type, so
  // an empty string matches no numeric id.
  const isPassed = (question: number) => question === next_questions_id && (goesOn || isDone(question))
  const passed = sortStops(pauses).find(({ question }) => isPassed(question))
  // A passed stop at second 12 lifts a furthest point of 12 to 13, so that it lies behind the
  // question; a furthest point of 40 stays 40.
  agora.default_course_video = {
    current: current_time,
    farthest: passed ? Math.max(farest_time, passed.second + 1) : farest_time,
    next_question_id: next_questions_id,
  }
  watchVideoAndDoExercise(agora, video_id)
}
