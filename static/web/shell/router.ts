import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { parseQuery, stringifyQuery } from '#common/query'
import { isSupportBrowserScratch, isSupportSystemScratch } from './browser'
import { classRoutes } from './course-redirect'

declare module 'vue-router' {
  interface RouteMeta {
    title?: string
    /** Only for a student who is signed in. */
    Auth?: boolean
  }
}

const classPage = () => import('../classroom/ClassPage.vue')

/** Where classes can't run, the student learns what helps. */
const onlyWhereSupported = () =>
  (isSupportSystemScratch() && isSupportBrowserScratch()) || { name: 'compatible', replace: true }

const routes: RouteRecordRaw[] = [
  { path: '/:any(.*)+', redirect: ({ query }) => ({ path: '/', query }) },
  {
    path: '/login',
    name: 'login',
    component: () => import('./entry/LoginPage.vue'),
    meta: { title: '登录' },
  },
  {
    path: classRoutes.pythonClass,
    name: 'pythonClass',
    component: classPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: 'python课堂' },
  },
  {
    path: classRoutes.rovik,
    name: 'rovik',
    component: classPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: '智能机器人课堂' },
  },
  {
    path: '/registered',
    name: 'registered',
    component: () => import('./entry/RegisteredPage.vue'),
    meta: { title: '注册' },
  },
  {
    path: '/recoverPassword',
    name: 'recoverPassword',
    component: () => import('./entry/RecoverPasswordPage.vue'),
    meta: { title: '找回密码' },
  },
  {
    path: classRoutes.scratch,
    name: 'scratch',
    component: classPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: '塔沃米优', Auth: true },
  },
  {
    path: '/agora',
    name: 'scratcha',
    component: () => import('../agora/AgoraClassPage.vue'),
    meta: { title: '塔沃米优', Auth: true },
  },
  {
    path: '/editor',
    name: 'editor',
    component: () => import('../python/EditorPage.vue'),
    meta: { title: '编程' },
  },
  {
    path: '/previewScratch',
    name: 'previewScratch',
    component: () => import('./entry/PreviewScratch.vue'),
    meta: { title: 'Scratch' },
  },
  {
    path: '/compatible',
    name: 'compatible',
    component: () => import('./entry/CompatiblePage.vue'),
    meta: { title: '温馨提示-塔沃米优-专注6-15岁青少年人工智能编程教育' },
  },
  {
    path: '/wisdom',
    name: 'wisdom',
    component: () => import('./entry/WisdomPage.vue'),
    meta: { title: '塔沃米优-客户端启动' },
  },
]

/** The screens of the class client, by the part of the address behind "#". Each loads when it is first entered. */
export const WebRouter = createRouter({
  history: createWebHashHistory(),
  routes,
  parseQuery,
  stringifyQuery: query => stringifyQuery(query ?? {}),
})
