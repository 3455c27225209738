import { defineAsyncComponent } from 'vue'
import type { Layer } from '../class-window/layers/layer'
import IdeLoadingAnimation from '../class-window/pictures/IdeLoadingAnimation.vue'
import type { ClassRoute } from '../shell/course-redirect'
import { loadPart } from '../shell/load-part'
import { useClass } from './use-class'
import IdeFrame from './workspace/IdeFrame.vue'

export interface OpenPage {
  /** Whether the page can go on; known when the lesson's data have come. */
  started: Promise<boolean>
}

export interface ClassLayer extends Layer<OpenPage> {
  /** The kinds of class that have it; without it, all. */
  in?: readonly ClassRoute[]
}

export const layersFor = (route: ClassRoute, layers: readonly ClassLayer[]): readonly ClassLayer[] =>
  layers.filter(layer => layer.in?.includes(route) ?? true)

/** Comes with a code editor, which other classes need not load. */
const PythonWorkspace = defineAsyncComponent(() =>
  loadPart('pythonWorkspace', () => import('./workspace/PythonWorkspace.vue')),
)

/** Where the student works. The lowest layer, from the first moment on. */
export const workspaceLayers: readonly ClassLayer[] = [
  { in: ['scratch', 'rovik'], component: IdeFrame, is: 'workspace', props: page => page },
  { in: ['pythonClass'], component: PythonWorkspace, is: 'workspace', props: page => page },
]

export const coverLayer: ClassLayer = {
  component: IdeLoadingAnimation,
  props: () => ({
    loadingProgress: useClass().work.progress,
    lifts: useClass().work.lifts,
  }),
  shows: () => useClass().work.isCovered,
}

/** What the page shows until its panels have come. */
export const earlyLayers = (route: ClassRoute) => layersFor(route, [...workspaceLayers, coverLayer])
