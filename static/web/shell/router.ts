import { createRouter, createWebHashHistory } from 'vue-router'
import { parseQuery, stringifyQuery } from '#common/query'

/** The client's start adds the routes, since screens go on to others by this. */
export const WebRouter = createRouter({
  history: createWebHashHistory(),
  routes: [],
  parseQuery,
  stringifyQuery: query => stringifyQuery(query ?? {}),
})
