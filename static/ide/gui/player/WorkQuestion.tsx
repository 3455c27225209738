import { useEffect, useState } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { QuestionInput } from '../stage/QuestionInput'

/** What the played work asks, as long as it waits for the answer. */
export function WorkQuestion({ vm }: { vm: VirtualMachine }) {
  const [question, setQuestion] = useState<string | null>(null)
  useEffect(() => vm.runtime.on('QUESTION', setQuestion), [vm])
  if (question === null) return null
  const answer = (text: string) => {
    setQuestion(null)
    vm.runtime.emit('ANSWER', text)
  }
  return <QuestionInput question={question} onQuestionAnswered={answer} />
}
