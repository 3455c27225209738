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
  /** Writes what has been typed into the project's folder. */
  write(): Promise<void>
}
