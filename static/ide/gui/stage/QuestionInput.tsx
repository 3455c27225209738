import { type FormEvent, useState } from 'react'
import styles from './QuestionInput.module.css'

interface QuestionInputProps {
  question: string
  onQuestionAnswered(answer: string): void
}

/** Where the student answers a program that asks and waits. */
export function QuestionInput({ question, onQuestionAnswered }: QuestionInputProps) {
  const [answer, setAnswer] = useState('')
  const submit = (event: FormEvent) => {
    event.preventDefault()
    onQuestionAnswered(answer)
  }
  return (
    <form className={styles.question} onSubmit={submit}>
      {question && <label htmlFor="stage-answer">{question}</label>}
      <span className={styles.line}>
        <input
          id="stage-answer"
          autoFocus
          autoComplete="off"
          value={answer}
          onChange={event => setAnswer(event.target.value)}
        />
        <button type="submit">确定</button>
      </span>
    </form>
  )
}
