import { Watched } from '../../class-window/watched'

/** The teacher has passed a work: the student is praised before the lesson goes on. */
export class PassedWork extends Watched {
  isShown = false
  stars = 0
  /** The lesson's film follows. */
  resumes = true

  praise(stars = 0, resumes = true): void {
    if (!this.isShown) Object.assign(this, { isShown: true, stars, resumes })
  }

  close(): void {
    this.isShown = false
  }
}
