import type { BlockUtility } from '../engine/block-utility'
import type { Runtime } from '../runtime'

/** How the stage is told to ask, and which event brings the reply. */
const forms = {
  typed: {
    reply: 'ANSWER',
    open: (runtime: Runtime, text: string) => runtime.emit('QUESTION', text),
    close: (runtime: Runtime) => runtime.emit('QUESTION', null),
  },
  spoken: {
    reply: 'TEXT',
    open: (runtime: Runtime) => runtime.emit('SPEECH', true),
    close: (runtime: Runtime) => runtime.emit('SPEECH', false),
  },
} as const

type Form = (typeof forms)[keyof typeof forms]

interface Question {
  form: Form
  text: string
  reply?: string
}

/** What programs want to know from the student: one question at a time, in the order in which they came. */
export class Questions {
  #queue: Question[] = []

  constructor(readonly runtime: Runtime) {
    for (const form of Object.values(forms))
      runtime.on(form.reply, reply => {
        const [present] = this.#queue
        if (present?.form === form) present.reply ??= reply
      })
  }

  /**
   * Asks, and comes back in each step until there is a reply. Only then the next question is shown, or a script could
   * read the answer to another one's. A question ends with its script.
   */
  ask(form: keyof typeof forms, text: string, util: BlockUtility): string | undefined {
    const { memory } = util
    if (!memory.question) {
      const question: Question = { form: forms[form], text }
      memory.question = question
      memory.release = () => this.#drop(question)
      this.#queue.push(question)
      if (this.#queue.length === 1) this.#show()
    }
    const { reply } = memory.question as Question
    if (reply === undefined) util.again()
    else this.#drop(memory.question)
    return reply
  }

  #drop(question: Question): void {
    const wasShown = this.#queue[0] === question
    this.#queue = this.#queue.filter(other => other !== question)
    if (!wasShown) return
    // The stage closes the input itself when the student has replied.
    if (question.reply === undefined) question.form.close(this.runtime)
    this.#show()
  }

  #show(): void {
    const [next] = this.#queue
    next?.form.open(this.runtime, next.text)
  }
}
