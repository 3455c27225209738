/*
 * Builds two lessons, each with one video and one project; the video repeats the lesson's id,
 * title and cover, and the project's address carries the title too.
 */
import type { FunLesson } from '#common/school/lesson'
import { coverAddress } from '../media/covers'
import { sampleAddress } from './sample-project'

const lesson = (id: number, title: string, project: string): FunLesson => {
  const cover_url = coverAddress('course', id, title)
  return {
    id,
    title,
    cover_url,
    videos: [{ id, name: title, cover_url }],
    projects: [{ scratch_url: sampleAddress(title, project) }],
  }
}

/** The recorded lessons that everybody may take. */
export const funLessons: FunLesson[] = [
  lesson(303, '小猫绕场一圈', 'lap'),
  lesson(304, '带小猫回家', 'walked'),
]
