import type { Component } from 'vue'
import { QuestionType } from '../../shell/vocabulary/classroom'
import GapsQuestion from './GapsQuestion.vue'
import MatchingQuestion from './MatchingQuestion.vue'
import MultipleChoiceQuestion from './MultipleChoiceQuestion.vue'
import type { Questions } from './questions'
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

/** The panel of the open question. */
export const openPanel = ({ current }: Pick<Questions, 'current'>) =>
  questionPanels[current?.type as QuestionType]
