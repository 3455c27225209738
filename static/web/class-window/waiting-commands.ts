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
  /** So many have brought a project. */
  private brought = 0

  /**
   * @param carryOut hands back a promise for a project that nobody sends a second time
   * @param bringsProject whether the student is to go on in a project that comes with it
   */
  constructor(
    readonly carryOut: (data: Data) => unknown,
    readonly bringsProject: (data: Data) => boolean,
  ) {}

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

  /** Until its project is open, or the next one comes, a page that is loaded anew begins it again. */
  private begin(data: Data): void {
    if (!this.bringsProject(data)) return void this.carryOut(data)
    const own = ++this.brought
    classKeys.begunCommand.write(data)
    const end = () => {
      if (own === this.brought) classKeys.begunCommand.forget()
    }
    const done = this.carryOut(data)
    if (done instanceof Promise) void done.finally(end)
    else end()
  }
}
