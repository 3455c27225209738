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
  /** So many have been begun. */
  private begun = 0

  /** @param carryOut hands back a promise for what takes its time, such as a project that opens */
  constructor(readonly carryOut: (data: Data) => unknown) {}

  take(data: Data): void {
    if (this.isBack) this.begin(data)
    else classKeys.waitingCommands.write([...(classKeys.waitingCommands.read() ?? []), data])
  }

  lessonIsBack(): void {
    if (this.isBack) return
    this.isBack = true
    const begun = classKeys.begunCommand.read() as Data | undefined
    const waiting = (classKeys.waitingCommands.read() ?? []) as Data[]
    classKeys.begunCommand.forget()
    classKeys.waitingCommands.forget()
    // A single time: it may be what has hung the page.
    if (begun) this.carryOut(begun)
    for (const data of waiting) this.begin(data)
  }

  /** Until it is done, or the teacher has gone on, a page that is loaded anew begins it again. */
  private begin(data: Data): void {
    const own = ++this.begun
    classKeys.begunCommand.write(data)
    const end = () => {
      if (own === this.begun) classKeys.begunCommand.forget()
    }
    const done = this.carryOut(data)
    if (done instanceof Promise) void done.finally(end)
    else end()
  }
}
