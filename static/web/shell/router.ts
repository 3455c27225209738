import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { parseQuery, stringifyQuery } from '#common/query'
import { classRoutes } from './course-redirect'

declare module 'vue-router' {
  interface RouteMeta {
    title?: string
    /** Only for a student who is signed in. */
    Auth?: boolean
  }
}

const classPage = () => import('../classroom/ClassPage.vue')

const routes: RouteRecordRaw[] = [
  { path: '/:any(.*)+', redirect: ({ query }) => ({ path: '/', query }) },
  { path: '/login', name: 'login', component: () => import('./LoginEnded.vue'), meta: { title: '登录' } },
  {
    path: classRoutes.pythonClass,
    name: 'pythonClass',
    component: classPage,
    meta: { title: 'python课堂' },
  },
  { path: classRoutes.rovik, name: 'rovik', component: classPage, meta: { title: '智能机器人课堂' } },
  {
    path: classRoutes.scratch,
    name: 'scratch',
    component: classPage,
    meta: { title: '塔沃米优', Auth: true },
  },
]

/** The screens of the class client, by the part of the address behind "#". Each loads when it is first entered. */
export const WebRouter = createRouter({
  history: createWebHashHistory(),
  routes,
  parseQuery,
  stringifyQuery: query => stringifyQuery(query ?? {}),
})
