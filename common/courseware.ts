import { isFileName } from './file-name'

/** One file that a lesson needs. Of a video only the id is known before it is fetched. */
export type CoursewareLink = { type: 'bin' | 'pic'; url: string } | { type: 'video'; id: number }

export interface CoursewareEntry {
  /** Of the course; its folder has the same name. */
  id: number
  /** Still to be fetched. */
  queue: CoursewareLink[]
  /** Failed in the last run. */
  errors: CoursewareLink[]
  /** Names of the files that are there. */
  success: string[]
}

/** The downloads of all courses, in the settings store `courseware`: the portal writes it, class windows read it. */
export interface CoursewareConfig {
  queue: CoursewareEntry[]
  /** Every file was tried; some may have failed. */
  complete: CoursewareEntry[]
  /** Not even begun: the service did not say what belongs to the course. */
  errors: CoursewareEntry[]
}

/** The addresses in the text of a course's questions. */
export const addressesIn = /https?:[^"\\]+/g

const withoutQuery = (address: string) => address.replace(/[?#].*$/s, '')

/** Pages stay at the school: from our own origin they would open as one of ours. */
export const isPage = (address: string) =>
  /^https?:\/\/[^/]*$|\/$|\.(x?html?|php|jsp|aspx?)$/i.test(withoutQuery(address))

/** The name under which the file of an address lies in its course's folder; none when the address names no file. */
export function coursewareFile(address: string): string | undefined {
  const name = withoutQuery(address).split('/').at(-1)!
  return !isPage(address) && isFileName(name) ? name : undefined
}
