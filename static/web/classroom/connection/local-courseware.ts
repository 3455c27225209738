import { addressesIn, coursewareFile } from '#common/courseware'
import { classKeys } from '../../class-window/class-keys'
import { readCourseware } from '../../shell/desktop-store'
import type { Connection } from './connection'

/** The questions, with the addresses of downloaded files in place of those at the school. */
export function withLocalFiles<Questions>(questions: Questions, files: string[], folder: string): Questions {
  const text = JSON.stringify(questions).replaceAll(addressesIn, address => {
    const name = coursewareFile(address)
    return name && files.includes(name) ? `${folder}${encodeURIComponent(name)}` : address
  })
  return JSON.parse(text)
}

const otherMedia = /\.(png|jpe?g|gif|svg|webp|mp3|wav)$/i

/** The downloaded file of a video: the one of that name, else one that has it in its own. */
export function localVideo(address: string, files: string[]): string | undefined {
  const name = coursewareFile(address)?.replace(/\.(m3u8|mp4)$/, '')
  if (!name) return undefined
  // The pictures and sounds of the questions lie in the same folder.
  const videos = files.filter(file => !otherMedia.test(file))
  return (
    videos.find(file => file.replace(/\.[^.]*$/, '') === name) ?? videos.find(file => file.includes(name))
  )
}

/** The teacher can do without downloaded files, when they seem to be the trouble. */
const isAllowed = () => !classKeys.withoutCourseware.read()

const folderOf = (course: number) => `${globalThis.tavomiDesktop!.facts.coursewareAddress}/${course}/`

/** Lets the lesson's questions use the files that the portal has downloaded. */
export function takeLocalCourseware(connection: Connection): void {
  const { course } = connection.lesson ?? {}
  if (!globalThis.tavomiDesktop || !course?.id || !isAllowed()) return
  const entry = readCourseware().complete?.find(({ id }) => id === course.id)
  if (!entry) return
  connection.courseware = entry
  if (course.questions)
    course.questions = withLocalFiles(course.questions, entry.success, folderOf(course.id))
}

export function localVideoAddress({ courseware }: Connection, address: string): string {
  const { id, success } = courseware
  if (!globalThis.tavomiDesktop || !id || !success || !isAllowed()) return address
  const file = localVideo(address, success)
  return file ? folderOf(id) + encodeURIComponent(file) : address
}
