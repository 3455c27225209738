/*
 * Collects the shared components in one map from tag to component and registers them globally on
 * the app it is given. Templates can then use the tags without an import, provided that
 * registration comes before they are rendered.
 */
import type { App } from 'vue'
import QDialog from '#common/ui/QDialog.vue'
import VVideo from '../player/VVideo.vue'
import ElectronTrtcVideo from './ElectronTrtcVideo.vue'
import { ElectronTrtcAudio } from './electron-trtc-audio'
import StreamAudio from './StreamAudio.vue'
import StreamVideo from './StreamVideo.vue'
import TrtcPlayer from './TrtcPlayer.vue'
import VAnimation from './VAnimation.vue'
import VButton from './VButton.vue'
import VDefaultAvatar from './VDefaultAvatar.vue'

/**
 * The keys are the very tags that templates use. After a rename, Vue can't resolve the old tag and
 * renders it as a plain unknown element.
 */
const components = {
  'v-video': VVideo,
  'v-default-avatar': VDefaultAvatar,
  'v-animation': VAnimation,
  'q-dialog': QDialog,
  'v-button': VButton,
  'stream-video': StreamVideo,
  'stream-audio': StreamAudio,
  'trtc-player': TrtcPlayer,
  'electron-trtc-video': ElectronTrtcVideo,
  'electron-trtc-audio': ElectronTrtcAudio,
}

/** Makes the shared components known to every page of the class client, by their tags. */
export function registerComponents(app: App): void {
  for (const [tag, component] of Object.entries(components)) app.component(tag, component)
}
