import { shallowReactive } from 'vue'
import { ClassModel } from '../../shell/vocabulary/classroom'
import type { ScratchController } from '../room/scratch-controller'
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
 * draws each person once.
 */
export function seesEnlarged(controller: ScratchController): boolean {
  const { roomStatus, classRoom, classModel, teacherCameraSetTopStatus } = controller
  if (roomStatus.roundTableModel || teacherCameraSetTopStatus || seesTeacherScreen(controller)) return false
  if (enlarged.kind === 'teacher') return hasTeacherPicture(controller)
  return (
    enlarged.kind === 'local' &&
    classModel !== ClassModel.audio &&
    Boolean(classRoom.localStudent?.videoStream)
  )
}
