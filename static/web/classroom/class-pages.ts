import type { ClassRoute } from '../shell/course-redirect'
import { PythonController } from './room/python-controller'
import { RobotController } from './room/robot-controller'
import { ScratchController } from './room/scratch-controller'
import { blockWorkspace, robotWorkspace } from './work/block-workspace'
import type { ClassWorkspace } from './work/class-workspace'
import { pythonWorkspace } from './work/python-workspace'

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
