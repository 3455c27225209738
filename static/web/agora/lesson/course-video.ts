import { now } from '#common/clock'
import { AgoraSocketEvents } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions, emitWhileConnected } from '../class-socket'
import type { VideoProgress } from './Player.vue'

const progressPause = 1000
const returnPlay = 500

/** The teacher has sent a video. */
export function watchVideoAndDoExercise(agora: AgoraClass, id: unknown): void {
  const video = agora.course_info.video.find(video => String(video.id) === String(id))
  if (!video || agora.course_video_incoming || agora.isRound) return
  // The student's work stays open.
  closeQuestion(agora)
  classKeys.film.write(String(video.id))
  agora.current_course_video = video
  agora.course_video_incoming = agora.course_video_display = true
}

/** Where the video stops: only for questions that the lesson has. */
export function stopPoints({ current_course_video, course_info }: AgoraClass) {
  return current_course_video?.pauses?.filter(({ question_id }) =>
    course_info.question.some(({ id }) => id === question_id),
  )
}

/** Tells the teacher's side how far the student is. */
export function watchingVideo(agora: AgoraClass, { current, total, time }: VideoProgress): void {
  if (now() - agora.progress_time < progressPause) return
  agora.progress_time = now()
  const { current_course_video, course_info } = agora
  emitWhileConnected(agora, AgoraSocketEvents.STU_WATCHING_COURSE_VIDEO, {
    class_id: course_info.class_id,
    current,
    total,
    course_id: current_course_video?.id,
    time,
  })
}

export function pauseVideo(agora: AgoraClass): void {
  emitSocketActions(agora, AgoraSocketEvents.STU_PAUSE_VIDEO, { class_id: agora.course_info.class_id })
}

export function controlVideoPlayer({ widgets }: AgoraClass, plays: boolean): void {
  if (plays) widgets.player?.play()
  else widgets.player?.pause()
}

/** While a task is open, its stretch may be playing once more. */
export function hideVideo(agora: AgoraClass): void {
  if (agora.course_video_display) agora.widgets.player?.pause()
  agora.course_video_display = false
}

export function closeQuestion(agora: AgoraClass): void {
  classKeys.mainQuestion.forget()
  agora.doing_exercise = agora.is_manipulation = agora.uploadFilesCover = agora.question_aside = false
  agora.explanation_url = ''
}

const doneKey = 'agora_done_question'

/** The class server hears of it with the video's next position. A page that is loaded anew before knows it from here. */
export function finishQuestion(agora: AgoraClass): void {
  sessionStorage.setItem(doneKey, String(agora.current_question?.id))
  closeQuestion(agora)
}
export const isDone = (question: unknown): boolean => sessionStorage.getItem(doneKey) === String(question)
export const askAgain = (): void => sessionStorage.removeItem(doneKey)

/**
 * The video goes on behind its question.
 * @param plays otherwise it stands there until somebody plays it
 */
export function resumeVideo(agora: AgoraClass, plays = true): void {
  if (!agora.course_video_incoming || agora.doing_exercise) return
  agora.widgets.player?.goOn(plays)
  agora.course_video_display = true
}

export function unloadVideo(agora: AgoraClass): void {
  closeQuestion(agora)
  classKeys.film.forget()
  agora.course_video_incoming = false
  agora.course_video_display = true
  agora.current_question = null
}

export function courseEnd(agora: AgoraClass): void {
  unloadVideo(agora)
  agora.star_display = false
  emitSocketActions(agora, AgoraSocketEvents.STU_FINISHED_COURSE, {
    class_id: agora.course_info.class_id,
    name: agora.current_course_video?.name,
  })
}

/** The teacher comes back and knows nothing of the video: a moment of it tells the place. */
export async function resendData({ widgets }: AgoraClass): Promise<void> {
  widgets.player?.play()
  await new Promise(done => setTimeout(done, returnPlay))
  widgets.player?.pause()
}
