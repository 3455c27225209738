/*
 * Mounts the feedback component and hands the stored token to the root store. A test can then call
 * the global `openPython`, which opens with fixed arguments.
 */
import '#common/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import PageFeedback from '#renderer/core/feedback/PageFeedback.vue'
import { openPython } from '#renderer/core/launch/open-python'
import { storedToken, useRootStore } from '#renderer/core/stores/root'

// Class pages are looked for beside the portal's own page.
history.replaceState(null, '', '/renderer/index.html')
createApp(PageFeedback).use(createPinia()).mount('#app')
// Works outside a component because Pinia is installed above.
useRootStore().setToken(storedToken())

Object.assign(globalThis, {
  openPython: () => openPython({ params: null, type: 'startCreating', source: 'home' }),
})
