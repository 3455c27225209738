import { palyAudio } from '#common/sounds'
import answerVoice from '../../class-window/sounds/begin-answer.mp3'
import taskVoice from '../../class-window/sounds/begin-task.mp3'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { lessonStage } from '../film/lesson-stage'

/** A voice that gets stuck must not hold up the lesson. */
const longest = 8000

let timer: ReturnType<typeof setTimeout> | undefined
let latest = 0

/** Says that a question or task follows; settles when the voice has ended. */
export async function announceQuestion(kind?: string): Promise<void> {
  const own = ++latest
  const isTask = kind === QuestionType.freeStyle
  lessonStage.prompt = isTask ? '开始操作了！' : '开始回答了！'
  const limit = new Promise(done => (timer = setTimeout(done, longest)))
  await Promise.race([palyAudio(isTask ? taskVoice : answerVoice).catch(() => {}), limit])
  // The voice of the next one has ended this one's.
  if (own === latest) endAnnouncement()
}

export function endAnnouncement(): void {
  clearTimeout(timer)
  lessonStage.prompt = ''
}
