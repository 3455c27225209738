/*
 * A one-line form for the answer to a program's question. The text lives here until it is
 * submitted, by the button or the Enter key, and then goes to the owner. The form doesn't clear or
 * close itself; the owner does that by removing it.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { typesOutside } from '#common/ui/typing'
import styles from './QuestionInput.module.css'

interface QuestionInputProps {
  question: string
  /** The button that makes the stage larger or smaller takes the keyboard. */
  isFullScreen?: boolean
  /**
   * Gets the text just as typed, which may be empty.
   */
  onQuestionAnswered(answer: string): void
}

/** Where the student answers a program that asks and waits. */
export function QuestionInput({ question, isFullScreen, onQuestionAnswered }: QuestionInputProps) {
  const [answer, setAnswer] = useState('')
  const line = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // Runs after mounting and after each change of isFullScreen, but doesn't take the keyboard
    // when typesOutside() reports typing elsewhere.
    if (!typesOutside()) line.current!.focus()
  }, [isFullScreen])
  const submit = (event: FormEvent) => {
    // Keeps the browser from sending the form and loading the page anew.
    event.preventDefault()
    onQuestionAnswered(answer)
  }
  return (
    <form className={styles.question} onSubmit={submit}>
      {question && <label htmlFor="stage-answer">{question}</label>}
      <span className={styles.line}>
        <input
          ref={line}
          id="stage-answer"
          autoComplete="off"
          value={answer}
          onChange={event => setAnswer(event.target.value)}
        />
        <button type="submit">确定</button>
      </span>
    </form>
  )
}
