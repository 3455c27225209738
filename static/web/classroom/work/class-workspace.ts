import type { StudySchedule } from '#common/school/lesson'
import type { CustomMessageData } from '../chat/chat-message'

/** Where the student works, as the class moves it. Each kind of class has its own; what one leaves out does nothing there. */
export interface ClassWorkspace {
  /** It shows the lesson's tasks itself, and needs no card over it. */
  readonly listsTasks?: true
  /** A lesson that asks for it runs in the other live classroom. */
  readonly handsOver?: true

  /** Address of the picture that stands for every work; without it each has its own. */
  workCover?(): string

  /** The student has entered the lesson's class. */
  classEntered?(lesson: StudySchedule): void
  /** The devices are checked: student and teacher are about to see each other. */
  classBegins?(): void
  /** The class is over, or the student has been taken out of it. */
  classLeft?(): void | Promise<void>

  /** The teacher sends a project. Answers once it is open; false when there is nothing to open. */
  openSample(data: CustomMessageData): Promise<boolean>
  /** The teacher has passed a work. */
  workPassed?(data: CustomMessageData): void
  /** The page was loaded anew while the student worked on this homework. */
  reopenHomework?(id: string): void

  /** The lesson's video starts: nothing else may be heard. */
  videoStarts?(): void
  /** Several times a second while it plays. */
  videoPlays?(): void
  /** It is over, also when it was before the page was loaded. */
  videoEnded(): void
  /** The student works freely on the current question. @param keepsProject in the project that is open */
  startTask(keepsProject: boolean): void
}
