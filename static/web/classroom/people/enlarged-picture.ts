import { shallowReactive } from 'vue'
import type { ClassOwners } from '../use-class'
import { hasTeacherPicture, seesTeacherScreen } from './teacher-screen'

/** A picture of the class that the student has taken out of the side panel. */
export const enlarged = shallowReactive({
  kind: undefined as 'teacher' | 'local' | undefined,
  /** Where it comes from: dropped there, it goes back. */
  home: null as HTMLElement | null,
  /** Style of the window's place, once it has been moved. */
  place: '',
})

/**
 * Its window is there as long as there is a picture, and while the teacher is seen nowhere else: the desktop library
 * draws each person once. It would lie over a question, whose time runs.
 */
export function seesEnlarged({ people, work }: Pick<ClassOwners, 'people' | 'work'>): boolean {
  const { steering, localStudent } = people
  if (work.awaitsAnswer) return false
  if (steering.roomStatus.roundTableModel || steering.teacherCameraSetTopStatus || seesTeacherScreen(people))
    return false
  if (enlarged.kind === 'teacher') return hasTeacherPicture(people)
  return enlarged.kind === 'local' && !steering.voicesOnly && Boolean(localStudent?.videoStream)
}
