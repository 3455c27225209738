import '#common/forgiving-storage'
import '#common/ui/theme.css'
import './core/page.css'
import { createApp } from 'vue'
import { followServerTime } from '#common/clock'
import { refuseDroppedFiles } from '#common/dropped-files'
import { tellMissingPages } from '#common/missing-pages'
import { startMonitoring } from '#common/monitoring'
import { nextTurn, showFirstScreenApart } from '#common/next-turn'
import { guardSecondPress } from '#common/second-press'
import App from './App.vue'
import ServiceProtocol from './core/agreement/ServiceProtocol.vue'
import { $http, useSession } from './core/api/http'
import { $iPad } from './core/desktop/tablet-app'
import { directives } from './core/directives'
import { agrees } from './core/feedback/msg-box'
import { isDev, portalVersion } from './core/platform'
import { router } from './core/router/router'
import { routes } from './core/router/routes'
import { startAnalytics } from './core/start/analytics'
import { addPageDialogs } from './core/start/dialogs'
import { opening } from './core/start/opened-by-link'
import { publishPageGlobals } from './core/start/page-globals'
import { recallServerClock, syncServerClock } from './core/start/server-clock'
import { createStores } from './core/stores/create-stores'
import { pageStore } from './core/stores/page-store'
import { storedToken, useRootStore } from './core/stores/root'

async function startPortal(): Promise<void> {
  guardSecondPress()
  refuseDroppedFiles()
  publishPageGlobals()
  addPageDialogs()
  // For people who look into the browser's storage: nothing of ours reads it.
  pageStore.set('zIreru_ver', portalVersion)
  startMonitoring({ release: portalVersion, development: isDev })
  startAnalytics()
  const clockKnown = recallServerClock()
  const clock = syncServerClock()
  followServerTime(syncServerClock)
  // The router looks for the login, which a token in the address only becomes when the page starts.
  if (opening.token) await clock

  // The page stands still for its scripts, its frame and its first screen one after the other, never for all at once.
  await nextTurn()
  showFirstScreenApart(router)
  const app = createApp(App).use(createStores())
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)

  const root = useRootStore()
  useSession($http, {
    token: () => root.token,
    expired() {
      if ($iPad.isIpad) return $iPad.tokenExpired()
      root.loginEnded = true
      router.push({ name: 'login' })
    },
  })
  for (const route of routes) router.addRoute(route)
  tellMissingPages(router, question => agrees({ ...question, forEverybody: true }))
  // It begins with the first page. Lessons need the school's time, the login does not.
  app.use(router)
  if (storedToken() && !clockKnown) await clock
  app.mount('#app')
}

// The agreement opens in a window of its own, where the rest of the portal has nothing to do.
if (location.hash.startsWith('#/serviceProtocol')) {
  createApp(ServiceProtocol).mount('#app')
  document.getElementById('flashScreen')?.remove()
} else await startPortal()
