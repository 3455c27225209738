/*
 * Keeps a student's exam answers as a list of items and scores them against the questions. A press
 * yields a new list, leaving the old one untouched; question and item are matched by sort_num and
 * seq_num. Scoring and lettering read the same list, and no item with an empty answer is ever
 * added by a press.
 */
import type { ExamItem, ExamQuestion } from '#common/school/exam'
import { letterOf } from '../../class-window/questions/letter-of'

const types: Record<string, number> = { danxuan: 1, duoxuan: 2 }

export function answerTo({ sort_num }: ExamQuestion, items: readonly ExamItem[]): number[] {
  return items.find(({ seq_num }) => seq_num === sort_num)?.answer ?? []
}

/** The answers after a press on an option. Where one option is right it takes the other's place, and stays. */
export function choose(question: ExamQuestion, option: number, items: readonly ExamItem[]): ExamItem[] {
  const chosen = answerTo(question, items)
  const others = chosen.filter(other => other !== option)
  const isSingle = question.type === 'danxuan'
  // With several allowed, a press toggles: [0, 2] and 2 gives [0], then 2 again gives [0, 2].
  const answer = isSingle ? [option] : others.length < chosen.length ? others : [...chosen, option]
  const { sort_num, answer: correct_answer, type } = question
  const item = { seq_num: sort_num, correct_answer, answer, type: types[type] ?? 0 }
  if (!answer.length) return items.filter(({ seq_num }) => seq_num !== sort_num)
  // An empty chosen means the question has no item yet, which holds because emptied answers are
  // removed above.
  return chosen.length ? items.map(other => (other.seq_num === sort_num ? item : other)) : [...items, item]
}

/**
 * Sorts a copy, so the order of choosing survives. The comparison is numeric; by default 10 would
 * come before 2.
 */
const sorted = (options: readonly number[]) => options.toSorted((one, other) => one - other)

export function isRight(question: ExamQuestion, items: readonly ExamItem[]): boolean {
  return sorted(answerTo(question, items)).join() === sorted(question.answer).join()
}

/** Out of 100. */
export function scoreOf(questions: readonly ExamQuestion[], items: readonly ExamItem[]) {
  const right = questions.filter(question => isRight(question, items)).length
  return {
    right,
    wrong: questions.length - right,
    score: questions.length ? Math.round((right / questions.length) * 100) : 0,
  }
}

/** @param inOrder as in the alphabet, not as they were chosen */
export function letters(options: readonly number[], inOrder = true): string {
  return (inOrder ? sorted(options) : options).map(letterOf).join('、')
}
