/*
 * Picks the component that a question opens in by looking up its type in a fixed table, where the
 * three kinds of choice share one panel.
 */
import type { Component } from 'vue'
import type { Question } from '#common/school/lesson'
import { QuestionType } from '../../shell/vocabulary/classroom'
import ChoiceQuestion from './ChoiceQuestion.vue'
import GapsQuestion from './GapsQuestion.vue'
import MatchingQuestion from './MatchingQuestion.vue'
import PracticeTime from './PracticeTime.vue'
import TaskQuestion from './TaskQuestion.vue'
import ThinkingQuestion from './ThinkingQuestion.vue'

/** What opens for each kind of question. With the others the student thinks, until the teacher goes on. */
const questionPanels: Record<string, Component> = {
  [QuestionType.singleChoice]: ChoiceQuestion,
  [QuestionType.subjectiveChoice]: ChoiceQuestion,
  [QuestionType.multipleChoice]: ChoiceQuestion,
  [QuestionType.completion]: GapsQuestion,
  [QuestionType.matching]: MatchingQuestion,
  [QuestionType.freeStyle]: TaskQuestion,
  [QuestionType.practice]: PracticeTime,
}

/**
 * A type without an entry gives undefined, which `??` turns into the thinking panel, so the caller
 * has a component to show for a question of an unknown kind too.
 */
export const panelOf = ({ type = '' }: Question) => questionPanels[type] ?? ThinkingQuestion
