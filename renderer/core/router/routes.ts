/*
 * Lists the portal's pages and decides who may enter them. Pages are grouped under parent records
 * that share the path '/', each with a frame and, for most, a guard; the children's paths are
 * absolute, so the shared parent path adds nothing to them. A guard on a parent runs when its
 * group is entered, not on a move between two pages of the same group. Unknown addresses go to
 * '/home', whose guard sends strangers on to the login.
 */
import type { RouteRecordRaw } from 'vue-router'
import HomePage from '../../learning/home/HomePage.vue'
import PageWithMenu from '../layouts/PageWithMenu.vue'
import LoginLayout from '../login/LoginLayout.vue'
import LoginPage from '../login/LoginPage.vue'
import { storedToken, useRootStore } from '../stores/root'

/**
 * Merges into the router's own type, so that `to.meta.title` is a string wherever a route is read,
 * and a misspelt type of value in the tables below fails to compile.
 */
declare module 'vue-router' {
  interface RouteMeta {
    /** Becomes the window's title. */
    title?: string
    /** Place among the login pages, for the direction in which they slide. */
    index?: number
  }
}

/**
 * Asked anew at each guarded entry. A stored token alone is not enough: once `loginEnded` is set,
 * `forStrangers` would otherwise send the student from the login straight back to the home page.
 */
const isSignedIn = () => storedToken() !== '' && !useRootStore().loginEnded
// Also who goes back comes to no page that is not for them.
const forStudents = () => isSignedIn() || { name: 'login' }
/**
 * True lets the visit through, a location redirects it. Both guards rest on the same question with
 * opposite answers, so they can't send a visit back and forth between 'login' and 'home'.
 */
const forStrangers = () => !isSignedIn() || { name: 'home' }

/** Pages beside the side menu. */
const withMenu: RouteRecordRaw[] = [
  {
    path: '/home',
    name: 'home',
    component: HomePage,
    meta: { title: '塔沃米优' },
  },
  {
    path: '/myCreation',
    name: 'myCreation',
    // Loaded on the first visit. The home page, the login page and their frames are imported at
    // the top instead, so they are there from the start.
    component: () => import('../../learning/works/WorksPage.vue'),
    meta: { title: '我的创作' },
  },
  {
    path: '/allCourses',
    name: 'allCourses',
    component: () => import('../../learning/series/MyCoursesPage.vue'),
    meta: { title: '所有课程' },
  },
]

/** Secondary pages, in the same frame without the menu. */
const withoutMenu: RouteRecordRaw[] = [
  {
    path: '/userInfo',
    name: 'userInfo',
    // The name is more than a label: the router passes the name of the route just left to
    // `endVisit`, so a record given by `handOver` must be stored under exactly this name to be
    // cleared.
    component: () => import('../account/ProfilePage.vue'),
    meta: { title: '我的信息' },
  },
  {
    path: '/userInfo/changePwd',
    name: 'changePwd',
    // The path looks nested, but the route is a sibling: this page takes the place of the profile
    // page in the frame and isn't drawn inside it.
    component: () => import('../account/ChangePwdPage.vue'),
    meta: { title: '修改密码' },
  },
  { path: '/setting', name: 'setting', component: () => import('../settings/SettingPage.vue') },
  {
    path: '/order',
    name: 'order',
    component: () => import('../orders/MyOrdersPage.vue'),
    meta: { title: '我的订单' },
  },
  {
    path: '/order/orderList',
    name: 'orderList',
    component: () => import('../orders/AllOrdersPage.vue'),
    meta: { title: '我的订单' },
  },
  {
    path: '/productDescription',
    name: 'productDescription',
    component: () => import('../information/ProductPage.vue'),
    meta: { title: '产品说明' },
  },
  {
    path: '/helpDescription',
    name: 'helpDescription',
    component: () => import('../information/HelpPage.vue'),
    meta: { title: '帮助说明' },
  },
  {
    path: '/downloadApp',
    name: 'downloadApp',
    // Without a title the window keeps the one it had, since the router sets `document.title` only
    // for routes that have one. Coming from the help page, it still reads '帮助说明'.
    component: () => import('../information/DownloadAppPage.vue'),
  },
  {
    path: '/currentSeries',
    name: 'currentSeries',
    component: () => import('../../learning/series/SeriesMap.vue'),
    meta: { title: '本期课程' },
  },
  {
    path: '/series/info',
    name: 'seriesInfo',
    component: () => import('../../learning/series/SeriesDetail.vue'),
  },
  {
    path: '/moreSeriesInfo',
    name: 'moreSeriesInfo',
    component: () => import('../../learning/series/MoreSeries.vue'),
  },
  {
    path: '/review/default',
    name: 'defaultReview',
    component: () => import('../../learning/review/DefaultReview.vue'),
  },
  {
    path: '/review/interactive',
    name: 'interactiveReview',
    component: () => import('../../learning/review/InteractiveReview.vue'),
  },
  {
    path: '/videoPlayer',
    name: 'videoPlayer',
    component: () => import('../../learning/review/VideoPlayerPage.vue'),
    meta: { title: '视频播放器' },
  },
]

/** In that frame, too, for whoever sits there. */
const updatePages: RouteRecordRaw[] = [
  { path: '/updateApp', name: 'updateApp', component: () => import('../update/UpdateApp.vue') },
  {
    path: '/updateApp/error',
    name: 'updateAppError',
    // Open to everyone because of the group it is in, not because of its path. A page moved to
    // another list takes on that list's guard.
    component: () => import('../update/UpdateAppError.vue'),
  },
  {
    path: '/updateApp/installApp',
    name: 'installApp',
    component: () => import('../update/InstallApp.vue'),
    meta: { title: '安装塔沃米优中' },
  },
  {
    path: '/errors/macInstallError',
    name: 'macInstallError',
    component: () => import('../update/MacInstallError.vue'),
  },
]

/**
 * Shared by two parent records, one guarded for students and one open, so that both groups get the
 * same frame.
 */
const PageWithoutMenu = () => import('../layouts/PageWithoutMenu.vue')

/**
 * Each path has to begin with '/login': the router derives the `login` flag of its `pageShown`
 * event from that prefix. The `index` values follow the order of the pages, and a new page needs a
 * place among them.
 */
const loginPages: RouteRecordRaw[] = [
  {
    path: '/login',
    name: 'login',
    component: LoginPage,
    meta: { title: '登录', index: 0 },
  },
  {
    path: '/login/register',
    name: 'register',
    component: () => import('../login/RegisterPage.vue'),
    meta: { title: '注册', index: 1 },
  },
  {
    path: '/login/recoverPwd',
    name: 'recoverPwd',
    component: () => import('../login/RecoverPwdPage.vue'),
    meta: { title: '找回密码', index: 2 },
  },
]

/** A page that is not there has no route: whatever leads to it asks `router.hasRoute` and is absent meanwhile. */
export const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/home' },
  { path: '/', component: LoginLayout, children: loginPages, beforeEnter: forStrangers },
  { path: '/', component: PageWithMenu, children: withMenu, beforeEnter: forStudents },
  { path: '/', component: PageWithoutMenu, children: withoutMenu, beforeEnter: forStudents },
  { path: '/', component: PageWithoutMenu, children: updatePages },
  {
    path: '/serviceProtocol',
    name: 'serviceProtocol',
    // Stands outside the groups, so it has neither frame nor guard and opens with or without a
    // login.
    component: () => import('../agreement/ServiceProtocol.vue'),
  },
  { path: '/:any(.*)*', redirect: '/home' },
]
