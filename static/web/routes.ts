/*
 * Maps addresses to pages for the router. The hooks of the shell's route guard read the meta given
 * here: a visitor without a token is turned away from a route with Auth, and the title goes to the
 * document. Three class routes share one component and first ask the browser check, so Firefox,
 * for instance, lands on "/compatible". An unknown address goes to "/" and keeps its query; the
 * router ranks paths by how specific they are, so that entry may stand first.
 */
import type { RouteRecordRaw } from 'vue-router'
import ClassPage from './classroom/ClassPage.vue'
import { isSupportBrowserScratch, isSupportSystemScratch } from './shell/browser'
import { classRoutes } from './shell/course-redirect'
import { loadPart } from './shell/load-part'

declare module 'vue-router' {
  interface RouteMeta {
    /**
     * Set on the document only after a navigation that succeeded; a route without one leaves the
     * former title standing.
     */
    title?: string
    /** Only for a student who is signed in. */
    Auth?: boolean
  }
}

/** Where classes can't run, the student learns what helps. */
const onlyWhereSupported = () =>
  (isSupportSystemScratch() && isSupportBrowserScratch()) || { name: 'compatible', replace: true }

/** The screens of the class client, by the part of the address behind "#". All but class pages load when first entered. */
export const routes: RouteRecordRaw[] = [
  { path: '/:any(.*)+', redirect: ({ query }) => ({ path: '/', query }) },
  {
    path: '/login',
    name: 'login',
    // Must stay without Auth: the guard sends visitors without a token here, and would otherwise
    // turn them away from this page too.
    component: () => import('./shell/entry/LoginPage.vue'),
    meta: { title: '登录' },
  },
  {
    path: classRoutes.pythonClass,
    name: 'pythonClass',
    component: ClassPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: 'python课堂' },
  },
  {
    path: classRoutes.rovik,
    name: 'rovik',
    component: ClassPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: '智能机器人课堂' },
  },
  {
    path: '/registered',
    name: 'registered',
    component: () => import('./shell/entry/RegisterPage.vue'),
    meta: { title: '注册' },
  },
  {
    path: '/recoverPassword',
    name: 'recoverPassword',
    component: () => import('./shell/entry/RecoverPasswordPage.vue'),
    meta: { title: '找回密码' },
  },
  {
    path: classRoutes.scratch,
    name: 'scratch',
    component: ClassPage,
    beforeEnter: onlyWhereSupported,
    meta: { title: '塔沃米优', Auth: true },
  },
  {
    path: '/agora',
    name: 'secondClass',
    component: () => loadPart('secondClass', () => import('./agora/ClassPage.vue')),
    meta: { title: '塔沃米优', Auth: true },
  },
  {
    path: '/editor',
    name: 'editor',
    component: () => loadPart('editor', () => import('./python/EditorPage.vue')),
    meta: { title: '编程' },
  },
  {
    path: '/previewScratch',
    name: 'previewScratch',
    component: () => loadPart('previewScratch', () => import('./PreviewScratch.vue')),
    meta: { title: 'Scratch' },
  },
  {
    path: '/compatible',
    name: 'compatible',
    // Has no browser check of its own, since a failed check leads here and would lead here again
    // without end.
    component: () => loadPart('compatible', () => import('./shell/entry/CompatiblePage.vue')),
    meta: { title: '温馨提示-塔沃米优-专注6-15岁青少年人工智能编程教育' },
  },
  {
    path: '/wisdom',
    name: 'wisdom',
    component: () => loadPart('wisdom', () => import('./shell/entry/WisdomPage.vue')),
    meta: { title: '塔沃米优-客户端启动' },
  },
]
