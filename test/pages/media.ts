/*
 * Shows one camera and microphone stream in both media components; changing `mediaPage.audible`
 * from a test renders them again.
 */
import { createPinia } from 'pinia'
import { createApp, h, reactive, resolveComponent } from 'vue'
import { registerComponents } from '#web/shell/media/components'

const stream = await navigator.mediaDevices.getUserMedia({ video: true, audio: true })
const mediaPage = reactive({ audible: true })
Object.assign(globalThis, { mediaPage })

const member = { id: 'u-1' }
const app = createApp({
  render: () => [
    h(resolveComponent('stream-video'), { srcObject: stream, member, title: '小米' }),
    h(resolveComponent('stream-audio'), { srcObject: stream, member, audible: mediaPage.audible }),
  ],
})
// Registered before mounting, because `resolveComponent` looks the names up while rendering.
registerComponents(app.use(createPinia()))
app.mount('#app')
