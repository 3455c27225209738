import type { Component } from 'vue'
import { QuestionType } from '../../shell/vocabulary/classroom'
import Completion from './Completion.vue'
import Matching from './Matching.vue'
import MultipleChoice from './MultipleChoice.vue'
import type { Questions } from './questions'
import SingleChoice from './SingleChoice.vue'
import SubjectiveChoice from './SubjectiveChoice.vue'
import Thinking from './Thinking.vue'

/** What opens for each kind of question. With the others the teacher leads on. */
const questionPanels: Partial<Record<QuestionType, Component>> = {
  [QuestionType.singleChoice]: SingleChoice,
  [QuestionType.multipleChoice]: MultipleChoice,
  [QuestionType.completion]: Completion,
  [QuestionType.matching]: Matching,
  [QuestionType.thinking]: Thinking,
  [QuestionType.subjectiveChoice]: SubjectiveChoice,
}

/** The panel of the open question. */
export function openPanel({ current, showsPanel }: Pick<Questions, 'current' | 'showsPanel'>) {
  return showsPanel ? questionPanels[current?.questionData.type as QuestionType] : undefined
}
