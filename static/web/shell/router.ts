import { createRouter, createWebHashHistory } from 'vue-router'
import { parseQuery, stringifyQuery } from '#common/query'
import { useRootStore } from './stores/root'
import { WebConfig } from './web-config'

/** The client's start adds the routes, since screens go on to others by this. */
export const WebRouter = createRouter({
  history: createWebHashHistory(),
  routes: [],
  parseQuery,
  stringifyQuery: query => stringifyQuery(query ?? {}),
})

/** Keeps students without a token away from the pages that need one. */
export function installRouteGuard(): void {
  WebRouter.beforeEach(({ meta }) => {
    if (!meta.Auth || useRootStore().token) return true
    if (!WebConfig.isRemotePage) return { name: 'login', replace: true }
    // The web site has a login page of its own.
    sessionStorage.setItem('form2scratch', '1')
    location.href = `${location.origin}/zone/login`
    return false
  })
  WebRouter.afterEach(({ meta }, _from, failure) => {
    if (!failure && meta.title) document.title = meta.title
  })
}
