import { Emitter } from '#common/emitter'
import type { Question } from '#common/school/lesson'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $previewPic } from '../../shell/services/picture-viewer'
import { QuestionType } from '../../shell/vocabulary/classroom'
import type { Chat } from '../chat/chat'
import type { People } from '../people/people'
import { type AnswerResult, answerReport, rewardFor } from './answers'

type QuestionEvents = {
  /** The right answer has been rewarded. */
  answered: []
  /** The student works on the task in the IDE. */
  aside: []
  closed: []
}

/** A reward is seen for so long, and for so much longer with each star. */
const rewardTime = 2000
const starTime = 300

/** The open question, and what comes of it. */
export class Questions extends Watched {
  readonly events = new Emitter<QuestionEvents>()
  current: Question | null = null
  isAside = false
  /** It is a task, on which the student works in the IDE. */
  isTask = false
  /** The film that explains the chosen opinion; empty while none is shown. */
  explanation = ''
  private afterExplanation = () => {}

  constructor(
    readonly chat: Chat,
    readonly people: People,
  ) {
    super()
  }

  /** Perhaps put aside. */
  get isOpen(): boolean {
    return this.current !== null
  }

  /** @param isMain it is asked beside any film, and is a task whatever its kind */
  ask(question: Question, { isMain = false } = {}): void {
    if (!isMain) classKeys.doneQuestion.forget()
    $previewPic.close()
    this.current = question
    this.isAside = false
    if (!isMain && question.type !== QuestionType.freeStyle) return
    this.isTask = true
    this.chat.isOpen = false
  }

  async answer(result: AnswerResult): Promise<void> {
    void this.chat.report(answerReport(result))
    if (!result.right) return
    const { stars, kind } = rewardFor(result.first)
    this.closeDone()
    this.people.stars.win(stars)
    this.people.stars.reward = stars
    this.chat.isOpen = true
    void this.people.stars.book(kind)
    await new Promise(done => setTimeout(done, starTime * stars + rewardTime))
    this.events.emit('answered')
  }

  /** @param film about the chosen opinion @param then it has been seen, or cannot be */
  explain(film: string, then: () => void): void {
    this.explanation = film
    this.afterExplanation = then
  }

  explained(): void {
    this.explanation = ''
    this.afterExplanation()
  }

  /** The task is put aside, and what else covers the IDE. */
  putAside(): void {
    this.isAside = true
    this.chat.isOpen = false
    this.events.emit('aside')
  }

  close(): void {
    classKeys.mainQuestion.forget()
    this.current = null
    this.isTask = this.isAside = false
    this.explain('', () => {})
    this.events.emit('closed')
  }

  /** The class server hears of it with the film's next position. A page that is loaded anew before knows it from here. */
  closeDone(): void {
    classKeys.doneQuestion.write(String(this.current?.id))
    this.close()
  }

  isDone(question: unknown): boolean {
    return classKeys.doneQuestion.read() === String(question)
  }
}
