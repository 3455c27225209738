/** Where the student works, as the lesson's video moves it. Each kind of class page gives its own. */
export interface VideoWorkspace {
  /** The video starts: nothing else may be heard. */
  videoStarts?(): void
  /** Several times a second while it plays. */
  videoPlays?(): void
  /** It is over, also when it was before the page was loaded. */
  videoEnded(): void
  /** The student works freely on the current question. @param keepsProject in the project that is open */
  startTask(keepsProject: boolean): void
}
