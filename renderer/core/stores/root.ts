import { defineStore } from 'pinia'
import { refusalOf } from '#common/http'
import { setMonitoringUser } from '#common/monitoring'
import type { Mentor } from '#common/school/student'
import { $Ajax } from '../api/ajax'
import { $localStore } from '../desktop/settings-store'
import { $EventBus } from '../event-bus'
import { $msgBox } from '../feedback/msg-box'
import { portalVersion } from '../platform'
import { $tracker } from '../tracker'
import { pageStore } from './page-store'
import type { User } from './user'

/** The request for the student's profile that is under way. */
let asking: Promise<void> | undefined

/** The session, and what the whole portal needs to know. */
export const useRootStore = defineStore('root', {
  state: () => ({
    /** At first as the last run knew it, or empty. */
    user: {} as User,
    /** The service has told who the student is. */
    profileLoaded: false,
    /** Set once the beginner guide has been seen. */
    noviceGuide: localStorage.getItem('noviceGuide') as unknown,
    token: '',
    /** The service no longer takes the token, which stays until somebody signs in. */
    loginEnded: false,
    /** The portal was opened through a link with a token. */
    isWisdom: false,
    notificationsNum: 0,
    trial_good_id: '',
    /** The home page offers the trial lesson. */
    trialed: false,
    user_integrals: 0,
    user_all_integrals: 0,
    /** An update check or download is under way: no class may be opened meanwhile. */
    checkUpdateStatus: false,
    /** This run's update check has been answered. */
    checkUpdateFlag: false,
    lastCheckUpdateTime: 0,
    tlInfo: { qr_code_url: '', nick_name: '' } as Mentor,
  }),
  keeps: ['noviceGuide', 'isWisdom', 'checkUpdateStatus', 'checkUpdateFlag', 'lastCheckUpdateTime'],

  getters: {
    has_guided: state => state.user.has_guided === true,
  },

  actions: {
    /** Takes over the stored record, with the given fields on top. */
    setUser(fields: User = {}) {
      const user: User = { ...(pageStore.get('user') as User | undefined), ...fields }
      user.has_guided = Boolean(user.has_guided)
      user.update_default_passwd ??= 0
      this.user = user
      $tracker.addDefaultParams({ version: portalVersion, user_id: user.id && Number(user.id) })
    },
    setTlInfo(tlInfo?: Mentor) {
      this.tlInfo = { ...(tlInfo ?? (pageStore.get('tlInfo') as Mentor | undefined)) }
    },
    CHANGE_USER({ key, value }: { key: string; value: unknown }) {
      this.user[key] = value
    },
    SET_TOKEN(token: string) {
      // One child's record must never show, or be saved, as another's.
      if (token && token !== pageStore.get('token')) studentLeaves()
      if (token) pageStore.set('token', token)
      this.token = token
      this.loginEnded = false
    },
    setIsWisdom(isWisdom: boolean) {
      this.isWisdom = isWisdom
    },
    setNotificationsNum(count: number) {
      this.notificationsNum = count
    },
    setNoviceGuide(value: unknown) {
      this.noviceGuide = value
      pageStore.set('noviceGuide', 1)
    },
    setTrialGoodId(id: string) {
      this.trial_good_id = id
    },
    setTrialedStatus(trialed: boolean) {
      this.trialed = trialed
    },
    setUserIntegrals(count: number) {
      this.user_integrals = count
    },
    setUserAllIntegrals(count: number) {
      this.user_all_integrals = count
    },
    SET_CHECK_UPDATE_STATUS(running: boolean) {
      this.checkUpdateStatus = running
    },
    SET_CHECK_UPDATE_FLAG(answered: boolean) {
      this.checkUpdateFlag = answered
    },
    SET_LAST_CHECK_UPDATE_TIME(time: number) {
      this.lastCheckUpdateTime = time
    },

    async getNotificationsNum() {
      const { total } = await $Ajax.GetNotifications()
      if (total) this.setNotificationsNum(total)
    },
    /** Signs in with the given token, else with the one of the last run. */
    GetToken(token = getToken()) {
      this.SET_TOKEN(token)
      return this.GetCourseDetail()
    },
    Logout() {
      $Ajax.Logout({ login: this.token }).catch(() => {})
      pageStore.remove('token')
      studentLeaves()
      // The log no longer names the student.
      this.setUser()
    },
    GetUsersProfile(): Promise<void> {
      this.setUser()
      const own = this.loadProfile().finally(() => {
        if (asking === own) asking = undefined
      })
      asking = own
      return own
    },
    /**
     * The student as the service knows it; fails when that cannot be had, and asks anew the next time. A save sends the
     * whole record, so it may start from this one only.
     */
    async STUDENT(): Promise<User> {
      const { token } = this
      if (!this.profileLoaded) await (asking ?? this.GetUsersProfile())
      if (!this.profileLoaded || token !== this.token) throw new Error('The profile cannot be had')
      return this.user
    },
    async loadProfile() {
      try {
        const { user, tl_info } = await $Ajax.GetProfile()
        pageStore.set('user', user)
        $localStore.set('user', user)
        if (tl_info) $localStore.set('tlInfo', tl_info)
        this.setTlInfo(tl_info)
        this.setUser()
        this.profileLoaded = true
        setMonitoringUser(user.id)
        $EventBus.emit('GetUsersProfile')
        const { id: user_id, nickname, name } = user
        const entry = { event_id: 'start_join_id', user_id, nickname: nickname || name }
        $Ajax.StatisticsData(entry).catch(() => {})
      } catch (failure) {
        if (refusalOf(failure) || !String((failure as Error).message).includes('Network')) return
        $msgBox
          .alert({ title: '提示', msg: '请检查您的系统时间和网络', confirmButtonText: '刷新' })
          .then(() => location.reload())
      }
    },
    async GetCourseDetail() {
      if (!this.token) return
      const reply = await $Ajax.GetCanShowTrialClass().catch(() => undefined)
      if (reply) this.setTrialedStatus(reply.data.should_show_trial_class)
    },
    async GetIntegralsInfo() {
      if (!this.token) return
      const reply = await $Ajax.GetIntegralsInfo().catch(() => undefined)
      if (!reply) return
      this.setUserIntegrals(reply.data.user_integrals)
      this.setUserAllIntegrals(reply.data.user_all_integrals)
    },
    /** Asks for a trial lesson; fails with the service's refusal. */
    async receiveTrial(show = true) {
      const reply = await $Ajax.GetTrialClass()
      if (show) this.setTrialedStatus(true)
      return reply
    },
  },
})

/** Leaves nothing of a student behind that the next one could see. */
function studentLeaves(): void {
  for (const key of ['user', 'tlInfo', 'tl_qr_code_url'] as const) {
    pageStore.remove(key)
    $localStore.delete(key)
  }
  $EventBus.emit('studentLeft')
}

/** The token of the student who signed in last. */
export function getToken(): string {
  return String(pageStore.get('token') ?? '')
}
