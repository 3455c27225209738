import type { Question } from '#common/school/lesson'
import { letterOf } from '../../class-window/questions/letter-of'
import { QuestionType, RewardKind } from '../../shell/vocabulary/classroom'

/**
 * What comes of an answer, with the words in which the teacher reads it. All but `right` is spelled so by the teacher's
 * client.
 */
export interface Verdict {
  right: boolean
  title: string
  questionType: QuestionType
  answer?: string | string[]
}

const rightOptions = ({ answer }: Question) => answer?.choices?.map(({ which = 0 }) => which) ?? []

/** @param number place of the question in the lesson, from 1 */
export function judgeSingleChoice(question: Question, number: number, option: number): Verdict {
  const answer = letterOf(option)
  const right = option === (rightOptions(question)[0] ?? 0)
  const title = right ? `第${number}题,回答正确` : `第${number}题,选择了${answer}，回答错误`
  return { right, title, questionType: QuestionType.singleChoice, answer }
}

export function judgeMultipleChoice(question: Question, number: number, options: number[]): Verdict {
  const wanted = new Set(rightOptions(question))
  const right = options.length === wanted.size && options.every(option => wanted.has(option))
  const answer = options.toSorted((one, other) => one - other).map(letterOf)
  const title = right ? `第${number}题,回答正确` : `第${number}题,选择了${answer}，回答错误`
  return { right, title, questionType: QuestionType.multipleChoice, answer }
}

function fits(entry: string, text: string | number | undefined): boolean {
  // A Chinese keyboard may write wide figures.
  return typeof text === 'number' ? entry !== '' && Number(entry.normalize('NFKC')) === text : entry === text
}

export function judgeGaps({ answer }: Question, number: number, texts: string[]): Verdict {
  const entries = texts.map(text => text.trim())
  const right = entries.every((entry, index) => fits(entry, answer?.choices?.[index]?.text))
  const title = right ? `第${number}题回答了${entries},回答正确` : `第${number}题,回答了${entries}，回答错误`
  return { right, title, questionType: QuestionType.completion, answer: entries }
}

/** @param links for each left picture the right one that it is linked to; pairs have the same place on both sides */
export function judgeMatching(number: number, links: number[]): Verdict {
  const right = links.every((link, index) => link === index)
  const title = right ? `第${number}题,回答正确` : `第${number}题，回答错误`
  // The teacher's client knows no type of its own for it.
  return { right, title, questionType: QuestionType.multipleChoice }
}

export const noLink = -1

/** Links a left picture to a right one, which takes no second. */
export function link(links: number[], left: number, right: number): number[] {
  return links.map((linked, index) => (index === left ? right : linked === right ? noLink : linked))
}

/** What a right answer is booked as. The service knows how many stars that brings. */
export const rewardFor = (first: boolean) => (first ? RewardKind.answeredAtOnce : RewardKind.answeredLater)
