import type { StudySchedule } from '#common/school/lesson'
import type { SaveOptions } from '#ide/gui/works/save-options'
import type { OpenClass } from '../../class-window/close-question'
import type { CustomMessageData } from '../connection/custom-message'
import type { Work } from './work'

/** Where the student works, as the class moves it. Each kind of class has its own; what one leaves out does nothing there. */
export interface ClassWorkspace {
  readonly classType: 'scratch' | 'rovik' | 'python'
  /** Milliseconds of the cover over the page: of each step, until the work counts as done, until the cover goes. */
  readonly loadingTimes: { step: number; work: number; end: number }
  /** Keeping the open work may take long on a slow computer; after so many milliseconds it counts as failed. */
  readonly keepingLimit: number
  /** Of an IDE in the page's frame: its folder, beside that of the class client. */
  readonly ideFolder?: 'ide' | 'ide_rovik'
  /** It shows the lesson's tasks itself, and needs no card over it. */
  readonly listsTasks?: true
  /** A lesson that asks for it runs in the other live classroom. */
  readonly handsOver?: true
  /** After class the page tells of the next lesson. */
  readonly remindsAfterClass?: true
  /** A trial lesson can end with a survey. */
  readonly surveysTrial?: true

  /** Address of the picture that stands for every work; without it each has its own. */
  workCover?(): string

  /**
   * Resolves when it stands there, and nothing covers it any more.
   * @param ready the student can work
   */
  init(ready: () => void): Promise<void>
  /** Asks about class and open work, and closes the window. */
  leaveWindow(place: OpenClass): Promise<void>
  /** The student makes room for another. Answers whether the window may close. */
  studentMayChange(): Promise<boolean>
  /** Saves the open work with the service. */
  save(options?: SaveOptions): Promise<unknown>
  /** Keeps the open work on this computer, for the page that is loaded anew. */
  keep(): Promise<void>

  /** The student has entered the lesson's class. */
  classEntered?(lesson: StudySchedule): void
  /** The devices are checked: student and teacher are about to see each other. */
  classBegins?(): void
  /** The class is over. @param isElsewhere it goes on, and so does the student, in another window or on another computer */
  classLeft?(isElsewhere?: boolean): void | Promise<void>

  /** The teacher sends a project. Answers once it is open; false when there is nothing to open. */
  openSample(data: CustomMessageData): Promise<boolean>
  /** The teacher has passed a work. */
  workPassed?(data: CustomMessageData): void
  /** The page was loaded anew while the student worked on this homework. */
  reopenHomework?(id: string): void

  /** The lesson's video starts: nothing else may be heard. */
  videoStarts?(): void
  /** It is over, also when it was before the page was loaded. */
  videoEnded?(): void | Promise<void>
  /** The student works freely on the current question. @param keepsProject in the project that is open */
  startTask(keepsProject: boolean): void
}

export type MakeWorkspace = (work: Work) => ClassWorkspace
