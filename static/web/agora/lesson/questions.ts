import { AgoraSocketEvents } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'
import { loadScratchProject } from '../ide-frame'
import { deliverReply } from '../messages/replies'
import { sendReport } from '../messages/sending'
import { type AnswerResult, answerReport, rewardFor } from './answers'
import { askAgain, finishQuestion, hideVideo, resumeVideo } from './course-video'
import { winStars } from './stars'

/** A reward is seen for so long, and for so much longer with each star. */
const rewardTime = 2000
const starTime = 300

const freeWork = 3

const questionOf = ({ course_info }: AgoraClass, question: unknown) =>
  course_info.question.find(({ id }) => String(id) === String(question))

/** The video has stopped for a question. */
export function requestQuestion(agora: AgoraClass, question_id: number): void {
  const { class_id } = agora.course_info
  emitSocketActions(agora, AgoraSocketEvents.STU_DOING_EXERCISE, { class_id, question_id })
  askAgain()
  agora.current_question = questionOf(agora, question_id) ?? null
  agora.course_video_display = false
  // After the stretch was played once more, the task has been put aside.
  agora.widgets.questions?.hideQuestions(undefined, true)
  agora.doing_exercise = true
  if (agora.current_question?.type !== 'FREESTYLE') return
  agora.is_manipulation = true
  agora.open = false
}

/** Opens a question beside any video, as long as nothing else is open. Answers whether it has. */
function openMainQuestion(agora: AgoraClass, id: unknown): boolean {
  const question = questionOf(agora, id)
  if (!question || agora.course_video_incoming || agora.doing_exercise || agora.isRound) return false
  agora.current_question = question
  agora.doing_exercise = agora.is_manipulation = true
  agora.open = false
  return true
}

/** The teacher asks it, with the project that it begins with. */
export async function loadMainQuestion(agora: AgoraClass, id: unknown): Promise<void> {
  if (!openMainQuestion(agora, id)) return
  classKeys.mainQuestion.write(String(id))
  const question = agora.current_question!
  const sample = agora.course_info.files.find(({ id }) => id === question.content?.sample_id)
  if (sample) await loadScratchProject(agora, sample, question.id)
}

/** After a reload the student works on, in the project as it is. */
export function reopenMainQuestion(agora: AgoraClass): void {
  openMainQuestion(agora, classKeys.mainQuestion.read())
}

/** The teacher's side books the stars. */
async function bookReward(agora: AgoraClass, kind: number): Promise<void> {
  const { course_info, current_course_video, me } = agora
  // Before the first video, the questions name the course.
  const course = current_course_video?.course_id ?? course_info.question[0]?.course_id
  await deliverReply(agora, '米优星', String(kind), me.id, String(course_info.class_id), String(course))
}

export async function getTestResult(agora: AgoraClass, result: AnswerResult): Promise<void> {
  void sendReport(agora, answerReport(result))
  if (!result.status) return
  await showPresentingAnimations(agora, result.first)
  // After slides and round table the teacher or the student plays it.
  resumeVideo(agora, !agora.is_ppt_class && !agora.isRound)
}

/** The film about an opinion has been seen, or cannot be. */
export function explained(agora: AgoraClass): void {
  agora.explanation_url = ''
  agora.widgets.questions?.explained()
}

async function showPresentingAnimations(agora: AgoraClass, first: boolean): Promise<void> {
  const { stars, kind } = rewardFor(first)
  finishQuestion(agora)
  winStars(agora, stars)
  agora.prize_star_count = stars
  agora.star_display = agora.open = true
  void bookReward(agora, kind)
  await new Promise(done => setTimeout(done, starTime * stars + rewardTime))
}

// The student works on a task

/** The task is put aside, and what else covers the IDE. */
export function hideAllVideoAndQuestionsCover(agora: AgoraClass): void {
  hideVideo(agora)
  agora.open = false
}

export function rewindVideo(agora: AgoraClass): void {
  agora.widgets.questions?.hideQuestions()
  agora.course_video_display = true
  agora.widgets.player?.jumpToThisTime(undefined, true)
}

export function checkMissionAgain(agora: AgoraClass): void {
  hideVideo(agora)
  agora.widgets.questions?.hideQuestions(undefined, true)
}

export async function uploadWork(agora: AgoraClass): Promise<void> {
  agora.upload_picture = ''
  agora.uploadFilesCover = true
  agora.upload_picture = (await agora.ide?.getProjectCover().catch(() => '')) ?? ''
}

export async function confirmUploadWork(agora: AgoraClass): Promise<void> {
  // The box takes a moment to go.
  if (!agora.doing_exercise) return
  const question = agora.current_question
  finishQuestion(agora)
  resumeVideo(agora)
  await deliverReply(agora, '自由题', String(question?.id), agora.me.id)
  await bookReward(agora, freeWork)
}

/** The teacher goes on, whatever the student has done. */
export function skipQuestionsAndWatchVideo(agora: AgoraClass): void {
  if (!agora.doing_exercise) return
  finishQuestion(agora)
  resumeVideo(agora)
}
