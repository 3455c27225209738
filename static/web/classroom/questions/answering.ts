import { onBeforeUnmount, ref } from 'vue'
import tipVoice from '../../class-window/sounds/tip.mp3'
import { $vloading } from '../../shell/services/loading-cover'
import { agrees } from '../../shell/services/message-box'
import { RewardKind } from '../../shell/vocabulary/classroom'
import { customType } from '../../shell/vocabulary/custom-type'
import { useClass } from '../use-class'
import type { Verdict } from './answers'

interface Panel {
  /** Praises the student; settles when that is over. */
  praise(stars: number, firstTry: boolean): Promise<void>
  /** The lesson goes on. */
  close(): void
}

/** What follows an answer, whatever the question: the teacher hears of it, and a right one brings stars. */
export function useAnswering({ praise, close }: Panel) {
  const { connection, media, people, questions, film } = useClass()
  const { questionData } = questions.current!
  const status = ref<'default' | 'error' | 'success'>('default')
  let errorCount = 0
  let gone = false
  onBeforeUnmount(() => {
    gone = true
    $vloading.hide()
  })

  /** @param hint what helps after a wrong answer, in place of the tip */
  function answer(verdict: Verdict, hint?: () => void): void {
    if (status.value === 'success') return
    const { right, ...report } = verdict
    const { index } = questions.current!
    const record = { ...report, type: customType.videoQuestionAnswer, index, answerStatus: right ? 1 : 0 }
    connection.reports.send(record).catch(() => {})
    status.value = right ? 'success' : 'error'
    if (right) {
      void questions.courseWork.clear()
      void reward()
      return
    }
    errorCount++
    if (hint) hint()
    else showError()
  }

  function showError(): void {
    // The school's own hints take their time.
    void media.voices.announce(questionData.answer?.tip_voice || tipVoice, { limit: 60_000 })
    const fields = { errorCount, status: 'default', questionType: questionData.type } as const
    void questions.courseWork.sendCourseWork(fields)
  }

  async function reward(): Promise<void> {
    const firstTry = !errorCount
    const { answeredAtOnce, answeredLater } = RewardKind
    $vloading.show('提交作业中')
    try {
      const { data } = await people.stars.book(
        firstTry ? answeredAtOnce : answeredLater,
        `question-${questionData.id}`,
      )
      // Now, not when the praise is over: who loads the page anew would be asked, and rewarded, once more.
      film.passStop(questionData.id)
      if (gone) return
      $vloading.hide()
      await praise(data.give_integrals_num, firstTry)
    } catch {
      if (gone) return
      $vloading.hide()
      const question = { title: '获取积分失败', msg: '请点击确认按钮重新获取', confirmButtonText: '确认' }
      if ((await agrees(question)) && !gone) return reward()
    }
    if (!gone) close()
  }

  return { status, answer, showError }
}
