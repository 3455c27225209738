import { type Component, defineAsyncComponent } from 'vue'
import type { ClassRoute } from '../shell/course-redirect'
import { useScratchStore } from '../shell/stores/scratch'
import BeginClass from './BeginClass.vue'
import BlockIde from './BlockIde.vue'
import LessonBar from './LessonBar.vue'
import WaitingRoom from './WaitingRoom.vue'

export interface ClassWidget {
  component: Component
  /** Asked again whenever what it reads changes; without it the widget is always there. */
  shows?(): boolean
}

/** What a class window holds for one kind of lesson. */
export interface ClassPageKind {
  /** Where the student works; it fills the page, and is made once the lesson's data have come. */
  workspace: Component
  widgets: readonly ClassWidget[]
}

const lessonBar: ClassWidget = { component: LessonBar, shows: () => useScratchStore().classBegins }
const beginClass: ClassWidget = { component: BeginClass }

/** Comes with a code editor, which other classes need not load. */
const pythonEditor = defineAsyncComponent(() => import('../python/PythonEditor.vue'))

export const classPages: Record<ClassRoute, ClassPageKind> = {
  scratch: { workspace: BlockIde, widgets: [lessonBar, beginClass] },
  pythonClass: { workspace: pythonEditor, widgets: [lessonBar, beginClass] },
  rovik: { workspace: WaitingRoom, widgets: [lessonBar, beginClass] },
}
