import type { Question } from '#common/school/lesson'
import { letterOf } from '../../class-window/questions/letter-of'
import { QuestionType, RewardKind } from '../../shell/vocabulary/classroom'

/** What a student has answered, as the questions tell it to the page. */
export interface AnswerResult {
  id: number
  type: string | undefined
  right: boolean
  /** Options by their places, each with a "-" behind it ("0-2-"); one place alone; or a list of texts. */
  answers: string | number | string[]
  /** No wrong answer came before. */
  first: boolean
}

export type Verdict = Pick<AnswerResult, 'right' | 'answers'>

/** @param options places of the chosen ones, in any order */
export function judgeChoice({ answer }: Question, options: number[]): Verdict {
  const text = (places: number[]) =>
    places
      .toSorted((one, other) => one - other)
      .map(place => `${place}-`)
      .join('')
  const given = text(options)
  return { right: given === text(answer?.choices?.map(({ which = 0 }) => which) ?? []), answers: given }
}

/** Letter for letter: blanks and capitals count. */
export function judgeGaps({ answer }: Question, texts: string[]): Verdict {
  const wanted = answer?.choices?.map(({ text = '' }) => String(text)) ?? []
  return { right: wanted.every((text, index) => text === texts[index]), answers: texts }
}

const kinds: Record<string, string> = {
  [QuestionType.subjectiveChoice]: '主观单选题',
  [QuestionType.multipleChoice]: '多选题',
  [QuestionType.singleChoice]: '单选题',
  [QuestionType.matching]: '连线题',
  [QuestionType.completion]: '填空题',
  [QuestionType.freeStyle]: '自由题',
}
const choices: string[] = [
  QuestionType.subjectiveChoice,
  QuestionType.multipleChoice,
  QuestionType.singleChoice,
]

/** What the teacher reads. */
export function answerReport({ id, type = '', right, answers, first }: AnswerResult): string {
  const letters = () =>
    String(answers)
      .replaceAll(/\d+/g, place => letterOf(Number(place)))
      .replaceAll('-', ' ') || '未选择'
  const answer = choices.includes(type) ? letters() : String(answers)
  const verdict = right ? '回答正确' : '回答错误'
  return `类型：${kinds[type] ?? ''}，问题编号${id}：${verdict}，学生答案：${answer}${first ? '(第一次就答对)' : ''}`
}

/** What a right answer brings, and the kind of reward that the teacher's side books it as. */
export const rewardFor = (first: boolean) =>
  first ? { stars: 2, kind: RewardKind.answeredAtOnce } : { stars: 1, kind: RewardKind.answeredLater }
