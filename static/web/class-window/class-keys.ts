import { parseTime } from '#common/clock'
import type { StudySchedule } from '#common/school/lesson'
import type { ChannelMessage } from '#platform/messaging/channel-library'
import type { FilmPlace } from '../shell/player/lesson-film'
import { offlineStore } from '../shell/services/offline-store'
import { useRootStore } from '../shell/stores/root'
import { isProject, leaveOwnBehind, originalProject } from './stored-project'

/** A value that outlives a reload of the page, until the student leaves the class. */
export interface ClassKey<Value> {
  read(): Value | undefined
  write(value: Value): void
  forget(): void
}

function keep<Value>(
  name: string,
  parse: (text: string) => Value,
  print: (value: Value) => string,
): ClassKey<Value> {
  return {
    read() {
      const text = localStorage.getItem(name)
      return text === null ? undefined : parse(text)
    },
    write: value => localStorage.setItem(name, print(value)),
    forget: () => localStorage.removeItem(name),
  }
}

const keepId = (name: string) => keep<string>(name, String, String)
/** Something that has happened in this class, or has not. */
const keepMark = (name: string) =>
  keep<true>(
    name,
    () => true,
    () => '1',
  )

/** What this computer keeps of the class that the student is in, stored under the names in quotes. */
export const classKeys = {
  filmPlace: keep<FilmPlace>('classVideoInfo', JSON.parse, JSON.stringify),
  /** Number of the newest message that the page has had. */
  lastMessage: keep<number>('lastMessage', Number, String),
  /** What the teacher has sent to a page whose lesson was not back where the student had left it. */
  waitingCommands: keep<{ type: string }[]>('waitingCommands', JSON.parse, JSON.stringify),
  /** The one of them whose project is being opened. */
  begunCommand: keep<{ type: string }>('begunCommand', JSON.parse, JSON.stringify),
  /** What the student's page could not send yet, with its receiver; without one it is for the whole class. */
  unsentMessages: keep<{ message: ChannelMessage; peer?: string | undefined; id: string }[]>(
    'unsentMessages',
    text =>
      JSON.parse(text, (_, value) => (Array.isArray(value?.bytes) ? Uint8Array.from(value.bytes) : value)),
    list => JSON.stringify(list, (_, value) => (value instanceof Uint8Array ? { bytes: [...value] } : value)),
  ),
  /** The lesson that all this is of. */
  lesson: keepId('lessonId'),
  /** Stars that the student has won in this lesson. */
  stars: keep<number>('lessonStars', Number, String),
  /** The lesson's film that is open. */
  film: keepId('lessonFilm'),
  /** The question that the student works on freely. */
  mainQuestion: keepId('mainQuestionId'),
  /** The question that the student was done with last: the class server may not know yet. */
  doneQuestion: keepId('doneQuestionId'),
  /** The question whose task is open in the workspace, until another project takes its place. */
  ownTask: keepId('projectDataInQuestionId'),
  /** The homework that is open in class. */
  homework: keepId('homeworkId'),
  /** The teacher has led on from a task that was handed in, and will pass it later. */
  leftTask: keepMark('leftTask'),
  /** The student has not said yet how the lesson was: number of the message that asks for it, 0 without one. */
  feedback: keep<number>('feedbackForm', Number, String),
  /** What tells the teacher of works that were handed in, until the teacher's client acknowledges it. */
  untoldWorks: keep<{ type: string }[]>('untoldWorks', JSON.parse, JSON.stringify),
  /** Who sits at the round table, as the teacher has said last. */
  tableMembers: keep<string[]>('tableMembers', JSON.parse, JSON.stringify),
  /** The student has accepted the invitation to the round table. */
  atRoundTable: keepMark('inRoundTableModel'),
  /** What this teacher of the second classroom has switched off of the own sound and picture for the student. */
  switchedOff: keep<{ teacher: string; kinds: ('audio' | 'video')[] }>(
    'switchedOff',
    JSON.parse,
    JSON.stringify,
  ),
  /** The student is neither seen nor heard there. */
  onlyListens: keepMark('onlyListens'),
  /** The student's program has the camera. */
  cameraLent: keepMark('cameraLent'),
  /** The student has been shown where to ask for the microphone. */
  knowsMicrophone: keepMark('raiseHandsButton'),
  /** The teacher has told the class to do without downloaded files. */
  withoutCourseware: keepMark('cancelCacheCourseware'),
}

/** Names a lesson. */
export function lessonKey({ book_time, course_id }: Pick<StudySchedule, 'book_time' | 'course_id'>): string {
  return `${parseTime(book_time)}${course_id}`
}

/** The lesson that began last on this computer. It outlives its class: device check and hints come once a lesson. */
export const lastLesson = keepId('classId')

/** The lesson that this page has entered last. */
let entered: string | undefined

/** The class is over. Another window may have begun the next one meanwhile, and keeps what is of that. */
export async function endLesson(): Promise<void> {
  if (classKeys.lesson.read() === entered) forgetLesson()
  await endDemonstration()
}

function forgetLesson(): void {
  for (const key of Object.values(classKeys)) key.forget()
}

/** It ends with its class. */
async function endDemonstration(): Promise<void> {
  try {
    if (await originalProject.read()) await leaveOwnBehind()
    for (const [name] of await offlineStore.entries())
      if (!isProject(name)) await offlineStore.removeItem(name)
  } catch (error) {
    // A browser without storage keeps nobody out of class.
    console.warn(error)
  }
}

/** Which class it is, and whose. */
const roomKey = 'roomId'
const roomStudentKey = 'roomStudent'

const student = () => String(useRootStore().user.id)

/** Whether this student was in this class last: brother and sister may sit in the same one. */
export function wasInRoom(id: number | undefined): boolean {
  return Number(localStorage.getItem(roomKey)) === id && localStorage.getItem(roomStudentKey) === student()
}

/** Nothing of another class comes along; of this one, which was only left for a moment, everything stays. */
export async function enterRoom(id: number): Promise<void> {
  if (wasInRoom(id)) return
  forgetLesson()
  await endDemonstration()
  localStorage.setItem(roomKey, String(id))
  localStorage.setItem(roomStudentKey, student())
}

/**
 * A room can have several lessons, one after the other. Whoever left the last one early must not get the end of that in
 * this one.
 */
export function enterLesson(id: number): void {
  entered = String(id)
  if (classKeys.lesson.read() === entered) return
  forgetLesson()
  classKeys.lesson.write(entered)
}
