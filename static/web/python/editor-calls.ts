import type { PythonSample } from '#common/school/lesson'

/** What the editor does with the student's projects, for the page that holds it. */
export interface PythonProjects {
  /** Opens a project of the lesson, as often as the student wants to try; false when it gives way to another one. */
  openSample(sample: PythonSample): Promise<boolean>
  openHomework(id: number | string): Promise<boolean>
  /** The teacher has passed the homework. */
  finishHomework(): Promise<void>
  /** Saves the open work with the service. */
  save(): Promise<unknown>
  /** Lets an upload end, and writes what has been typed into the project's folder. */
  write(): Promise<void>
  /** The same before the window closes. When that fails, the student decides whether it closes all the same. */
  mayLeave(): Promise<boolean>
  /** The service has not got the open work yet. */
  isUnsaved(): boolean
  /** The student has let go of what is unsaved. */
  letGo(): void
}
