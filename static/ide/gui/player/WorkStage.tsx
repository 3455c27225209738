import { useEffect, useState } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { QuestionInput } from '../stage/QuestionInput'
import { StageCanvas } from './StageCanvas'
import { WorkReadouts } from './WorkReadouts'
import styles from './WorkStage.module.css'

/** The stage, as large as the page, with what the work shows and asks. */
export function WorkStage({ vm }: { vm: VirtualMachine }) {
  const [question, setQuestion] = useState<string | null>(null)
  useEffect(() => vm.runtime.on('QUESTION', setQuestion), [vm])
  const answer = (text: string) => {
    setQuestion(null)
    vm.runtime.emit('ANSWER', text)
  }
  return (
    <main className={styles.page}>
      <StageCanvas vm={vm}>
        <WorkReadouts vm={vm} />
      </StageCanvas>
      {question !== null && <QuestionInput question={question} onQuestionAnswered={answer} />}
    </main>
  )
}
