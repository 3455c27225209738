import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { coursewareFolder } from '../user-data'

function folderOf(course: number): string {
  if (!/^[\w-]+$/.test(String(course))) throw new Error('Not a course')
  return join(coursewareFolder, String(course))
}

/** The downloaded files of courses, a folder for each. */
export function courseware() {
  return {
    /** The course's folder, which is there from now on. `mainWindow_download` puts files into it. */
    async folder(course: number): Promise<string> {
      const folder = folderOf(course)
      await mkdir(folder, { recursive: true })
      return folder
    },
    async remove(course: number): Promise<void> {
      await rm(folderOf(course), { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
