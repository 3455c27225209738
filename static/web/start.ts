/*
 * Starts the class client in two stages. The page-wide preparations, guards and the server clock
 * run at once; `showClient` follows in a later turn, builds the store, request rules and router,
 * and mounts the app. The storage import stands first because modules run in the order of their
 * imports, and later ones may touch storage while they load.
 */
import '#common/forgiving-storage'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import '#common/ui/theme.css'
import './page.css'
import { refuseDroppedFiles } from '#common/dropped-files'
import { isStorageForbidden } from '#common/forgiving-storage'
import { tellMissingPages } from '#common/missing-pages'
import { startMonitoring } from '#common/monitoring'
import { nextTurn, showFirstScreenApart } from '#common/next-turn'
import { guardSecondPress } from '#common/second-press'
import { routes } from './routes'
import { guardWindow, tellDownloads } from './shell/desktop-window'
import { endLogin } from './shell/entry/sign-in-again'
import { reportComponentErrors } from './shell/error-reports'
import { installRequestRules } from './shell/http'
import { watchLeaving } from './shell/keep-on-leaving'
import { registerComponents } from './shell/media/components'
import { publishGlobals } from './shell/page-globals'
import { preparePage } from './shell/prepare-page'
import { installRouteGuard, WebRouter } from './shell/router'
import { startServerClock } from './shell/server-clock'
import { $msgBox, agrees } from './shell/services/message-box'
import { $tracker } from './shell/services/tracker'
import { useRootStore } from './shell/stores/root'
import { clientVersion } from './shell/version'
import { WebConfig } from './shell/web-config'

preparePage()
startMonitoring({ release: clientVersion, development: WebConfig.usesTestService })
publishGlobals()
guardSecondPress()
refuseDroppedFiles()
guardWindow()
watchLeaving()
tellDownloads()
// Before the request rules: this one carries no token and leaves no record.
startServerClock()

function showClient(): void {
  const app = createApp(App).use(createPinia())
  // Works outside a component only because the line above has installed Pinia.
  const root = useRootStore()
  installRequestRules({
    // A function, so that a token changed after the start can be read from the store.
    token: () => root.token,
    loginEnded: endLogin,
    log: record => $tracker.debug(record),
  })
  // Routes must be known before `app.use(WebRouter)`, which begins the navigation to the current
  // address.
  for (const route of routes) WebRouter.addRoute(route)
  tellMissingPages(WebRouter, agrees)
  installRouteGuard()
  showFirstScreenApart(WebRouter)
  reportComponentErrors(app)
  registerComponents(app)
  app.use(WebRouter).mount('#app')
  // Mounting is synchronous, so listeners find the app already in the page.
  document.dispatchEvent(new Event('render-event'))
  if (isStorageForbidden) {
    const msg =
      '浏览器不让网站保存数据，页面一刷新，没有保存的作品就不见了。\n请在浏览器的设置里允许保存 Cookie 和网站数据，再刷新页面。'
    void $msgBox.alert({ title: '请允许保存数据', msg, confirmButtonText: '我知道了' })
  }
}

// The page stands still for its scripts, its frame and its first screen one after the other, never for all at once.
void nextTurn().then(showClient)
