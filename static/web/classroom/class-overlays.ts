import { useScratchStore } from '../shell/stores/scratch'
import type { ClassWidget } from './class-pages'
import AudioAnimation from './panels/overlays/AudioAnimation.vue'
import LastProjectPublish from './panels/overlays/LastProjectPublish.vue'
import PerfectInfo from './panels/overlays/PerfectInfo.vue'

/** What may lie over every class page, whatever its kind, once it is known who the student is. */
export const classOverlays: readonly ClassWidget[] = [
  { component: PerfectInfo },
  { component: AudioAnimation, shows: () => useScratchStore().classBegins },
  { component: LastProjectPublish },
]
