import type { ClassRoute } from '../shell/course-redirect'
import { blockWorkspace, robotWorkspace } from './block-workspace'
import { pythonWorkspace } from './python-workspace'
import type { ClassWorkspace } from './runtime/class-workspace'
import { PythonController } from './runtime/python-controller'
import { RobotController } from './runtime/robot-controller'
import { ScratchController } from './runtime/scratch-controller'

/** What a class window holds for one kind of lesson; what it shows stands in `classLayers`. */
export interface ClassPageKind {
  controller: new () => ScratchController
  /** What the lesson does where the student works, from the entry into the class to its end. */
  workspace: ClassWorkspace
}

export const classPages: Record<ClassRoute, ClassPageKind> = {
  scratch: { controller: ScratchController, workspace: blockWorkspace },
  pythonClass: { controller: PythonController, workspace: pythonWorkspace },
  rovik: { controller: RobotController, workspace: robotWorkspace },
}
