import { Emitter } from '#common/emitter'
import type { Question } from '#common/school/lesson'
import { Watched } from '../../class-window/watched'
import { $previewPic } from '../../shell/services/picture-viewer'
import type { Chat } from '../chat/chat'
import type { People } from '../people/people'
import { type AnswerResult, answerReport, rewardFor } from './answers'

type QuestionEvents = {
  /** This one is answered right: nobody is asked it again. Its stars may still be seen. */
  rewarded: [question: number]
  /** The student is done with it: the lesson goes on. */
  answered: []
  closed: []
}

/** A reward is seen for so long, and for so much longer with each star. */
const rewardTime = 2000
const starTime = 300

/** The open question, and what comes of it. */
export class Questions extends Watched {
  readonly events = new Emitter<QuestionEvents>()
  current: Question | null = null
  /** The film that explains the chosen opinion; empty while none is shown. */
  explanation = ''
  private afterExplanation = () => {}

  constructor(
    readonly chat: Chat,
    readonly people: People,
  ) {
    super()
  }

  get isOpen(): boolean {
    return this.current !== null
  }

  ask(question: Question): void {
    $previewPic.close()
    this.current = question
  }

  async answer(result: AnswerResult): Promise<void> {
    void this.chat.report(answerReport(result))
    if (!result.right) return
    const { stars, kind } = rewardFor(result.first)
    this.events.emit('rewarded', result.id)
    this.close()
    this.people.stars.win(stars)
    this.people.stars.reward = stars
    this.chat.isOpen = true
    void this.people.stars.book(kind)
    await new Promise(done => setTimeout(done, starTime * stars + rewardTime))
    this.events.emit('answered')
  }

  /** @param film about the chosen opinion @param then it has been seen, or cannot be */
  explain(film: string, then = () => {}): void {
    this.explanation = film
    this.afterExplanation = then
  }

  explained(): void {
    const { afterExplanation } = this
    this.explain('')
    afterExplanation()
  }

  close(): void {
    this.current = null
    this.explain('')
    this.events.emit('closed')
  }
}
