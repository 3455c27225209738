import { Watched } from './watched'

/** The student is told that the class is about to begin, and when it does. The first press leads into it. */
export class BeginNotice extends Watched {
  /** The student is told, and has not pressed yet. */
  isTold = false
  /** Begins the class for a student who has not come in yet. */
  protected begin: (() => void) | undefined

  /** @param begin runs once */
  announce(begin: () => void): void {
    this.begin = begin
    this.isTold = true
  }

  /** The student has pressed. */
  enter(): void {
    const { begin } = this
    this.cancel()
    begin?.()
  }

  /** Nothing is left to begin. */
  cancel(): void {
    this.begin = undefined
    this.isTold = false
  }
}
