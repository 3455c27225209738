/*
 * Mounts `LoadPic` with whatever source a test gives `show`.
 */
import { createApp } from 'vue'
import LoadPic from '#web/class-window/pictures/LoadPic.vue'

Object.assign(globalThis, {
  show: (src: string) => createApp(LoadPic, { src, type: 'auto' }).mount('#app'),
})
