// The login token must leave the address before the router takes the address over.
import '../start/opened-by-link'
import { createRouter, createWebHashHistory } from 'vue-router'
import { $EventBus } from '../event-bus'
import { endVisit } from './hand-over'

/** The portal's start adds the routes, since pages go on to others by this. */
export const router = createRouter({ history: createWebHashHistory(), routes: [] })

router.beforeEach(to => {
  if (to.meta.title) document.title = to.meta.title
})
router.afterEach((to, from) => {
  $EventBus.emit('pageShown', { login: to.path.startsWith('/login') })
  if (!from.name || from.name === to.name) return
  endVisit(String(from.name))
  $EventBus.emit('pageLeft')
})
