/*
 * Picks the Vue component for a question by its type. The table is partial, so a type without an
 * entry, such as free style, yields undefined, and the caller must cope with having no panel.
 */
import type { Component } from 'vue'
import type { Question } from '#common/school/lesson'
import { QuestionType } from '../../shell/vocabulary/classroom'
import GapsQuestion from './GapsQuestion.vue'
import MatchingQuestion from './MatchingQuestion.vue'
import MultipleChoiceQuestion from './MultipleChoiceQuestion.vue'
import SingleChoiceQuestion from './SingleChoiceQuestion.vue'
import SubjectiveChoiceQuestion from './SubjectiveChoiceQuestion.vue'
import ThinkingQuestion from './ThinkingQuestion.vue'

/** What opens for each kind of question. With the others the teacher leads on. */
const questionPanels: Partial<Record<QuestionType, Component>> = {
  [QuestionType.singleChoice]: SingleChoiceQuestion,
  [QuestionType.multipleChoice]: MultipleChoiceQuestion,
  [QuestionType.completion]: GapsQuestion,
  [QuestionType.matching]: MatchingQuestion,
  [QuestionType.thinking]: ThinkingQuestion,
  [QuestionType.subjectiveChoice]: SubjectiveChoiceQuestion,
}

/**
 * Null gives an undefined key, which finds no entry either; the cast merely lets such a key
 * through the type check.
 */
export const panelOf = (question: Question | null) => questionPanels[question?.type as QuestionType]
