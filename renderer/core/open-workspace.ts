import type { CourseKind } from './course-kind'
import { usePythonStore } from './launch/python'
import type { LaunchRequest } from './launch/request'
import { useRovikStore } from './launch/rovik'
import { useScratchStore } from './launch/scratch'

/** Opens the class window with the workspace of that kind. False: the launch was refused, and the student told why. */
export function openWorkspace(kind: CourseKind, request: LaunchRequest): Promise<boolean> {
  if (kind === 'python') return usePythonStore().OPEN_PYTHON(request)
  if (kind === 'rovik') return useRovikStore().OPEN_ROVIK(request)
  return useScratchStore().OPEN_SCRATCH(request)
}
