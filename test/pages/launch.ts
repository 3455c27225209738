import '#common/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import PageFeedback from '#renderer/core/feedback/PageFeedback.vue'
import { usePythonStore } from '#renderer/core/launch/python'
import { getToken, useRootStore } from '#renderer/core/stores/root'

// Class pages are looked for beside the portal's own page.
history.replaceState(null, '', '/renderer/index.html')
createApp(PageFeedback).use(createPinia()).mount('#app')
useRootStore().SET_TOKEN(getToken())

Object.assign(globalThis, {
  openPython: () => usePythonStore().OPEN_PYTHON({ params: null, type: 'startCreating', source: 'home' }),
})
