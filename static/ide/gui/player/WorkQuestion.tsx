import { useEffect, useState } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { QuestionInput } from '../stage/QuestionInput'

/** What the played work asks, as long as it waits for the answer. */
export function WorkQuestion({ vm }: { vm: VirtualMachine }) {
  const [{ question, count }, setQuestion] = useState({ question: null as string | null, count: 0 })
  const show = (question: string | null) => setQuestion(({ count }) => ({ question, count: count + 1 }))
  useEffect(() => vm.runtime.on('QUESTION', show), [vm])
  if (question === null) return null
  const answer = (text: string) => {
    show(null)
    vm.runtime.emit('ANSWER', text)
  }
  // Each question has a box of its own.
  return <QuestionInput key={count} question={question} onQuestionAnswered={answer} />
}
