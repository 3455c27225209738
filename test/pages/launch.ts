import '#common/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import PageFeedback from '#renderer/core/feedback/PageFeedback.vue'
import { usePythonStore } from '#renderer/core/launch/python'
import { useRootStore } from '#renderer/core/stores/root'

createApp(PageFeedback).use(createPinia()).mount('#app')
useRootStore().GetToken()

Object.assign(globalThis, {
  openPython: () => usePythonStore().OPEN_PYTHON({ params: null, type: 'startCreating', source: 'home' }),
})
