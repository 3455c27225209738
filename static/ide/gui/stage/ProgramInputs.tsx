/*
 * Shows the text or speech input that the running program waits for and sends the result back to
 * it. Requests come in through the shared stage state, results go out as events on the VM's
 * runtime. In both cases the state is closed first and the event sent afterwards.
 */
import { flushSync } from 'react-dom'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { QuestionInput } from './QuestionInput'
import { SpeechInput } from './SpeechInput'
import { type StageState, stageState, useStageState } from './stage-state'

/** What the program wants from the student. */
export function ProgramInputs() {
  const { runtime } = useSession().vm
  const isFullScreen = useGui(gui => gui.mode.isFullScreen)
  // Null means that nothing is asked. The empty string is a question without words and still gets
  // an input.
  const question = useStageState(state => state.question)
  const isListening = useStageState(state => state.isListening)
  // Serves as the input's key: when it changes, React builds a new input and the typed text is
  // gone.
  const questions = useStageState(state => state.questions)
  const speeches = useStageState(state => state.speeches)
  return (
    <>
      {question !== null && (
        <QuestionInput
          key={questions}
          question={question}
          isFullScreen={isFullScreen}
          onQuestionAnswered={answer => {
            // In the opposite order this would wipe out a question that the program asks while it
            // handles the answer.
            close({ question: null })
            runtime.emit('ANSWER', answer)
          }}
        />
      )}
      {isListening && (
        <SpeechInput
          key={speeches}
          onSpeechTexted={(status, text) => {
            close({ isListening: false })
            // Only status 1 with some text counts; anything else reaches the program as the empty
            // string, so it still gets a reply.
            runtime.emit('TEXT', (status === 1 && text) || '')
          }}
        />
      )}
    </>
  )
}

/** The input is gone before the program goes on: it may ask again at once, and gets a fresh one. */
function close(closed: Partial<StageState>): void {
  // Without flushSync React could batch the closing with the next request and never take the old
  // input away.
  flushSync(() => stageState.set(closed))
}
