import { classKeys } from './class-keys'

/** What the teacher has sent, by its type and whatever belongs to it. */
interface Sent {
  type: string
}

/**
 * What moves the lesson waits until that is back where the student has left it, and follows then; another reload does not
 * lose it.
 */
export class WaitingCommands<Data extends Sent> {
  private isBack = false

  constructor(readonly carryOut: (data: Data) => void) {}

  take(data: Data): void {
    if (this.isBack) this.carryOut(data)
    else classKeys.waitingCommands.write([...(classKeys.waitingCommands.read() ?? []), data])
  }

  lessonIsBack(): void {
    if (this.isBack) return
    this.isBack = true
    const waiting = (classKeys.waitingCommands.read() ?? []) as Data[]
    classKeys.waitingCommands.forget()
    for (const data of waiting) this.carryOut(data)
  }
}
