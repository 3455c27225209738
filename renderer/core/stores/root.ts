import { defineStore } from 'pinia'
import { refusalOf } from '#common/http'
import { setMonitoringUser } from '#common/monitoring'
import type { Mentor, Student } from '#common/school/student'
import type { ClassMode } from '#main/channels'
import { $Ajax } from '../api/ajax'
import { $localStore } from '../desktop/settings-store'
import { $EventBus } from '../event-bus'
import { $msgBox } from '../feedback/msg-box'
import { newestAnswer } from '../newest-answer'
import { portalVersion } from '../platform'
import { $tracker } from '../tracker'
import { pageStore } from './page-store'
import type { User } from './user'

/** Milliseconds that a save waits for what other devices have changed. */
const patience = 8000

/** The request for the student's profile that is under way. */
let asking: Promise<void> | undefined
const askIntegrals = newestAnswer()

/** The session, and what the whole portal needs to know. */
export const useRootStore = defineStore('root', {
  state: () => ({
    /** At first as the last run knew it, or empty. */
    user: {} as User,
    /** The service has told who the student is. */
    profileLoaded: false,
    /** Set once the beginner guide has been seen. */
    noviceGuide: pageStore.get('noviceGuide') !== undefined,
    token: '',
    /** The service no longer takes the token, which stays until somebody signs in. */
    loginEnded: false,
    /** The portal was opened through a link with a token. */
    isWisdom: false,
    /** The home page offers the trial lesson. */
    trialed: false,
    integrals: 0,
    /** An update check or download is under way: no class may be opened meanwhile. */
    checkUpdateStatus: false,
    /** This run's update check has been answered. */
    checkUpdateFlag: false,
    lastCheckUpdateTime: 0,
    /** Where block classes come from: the application's own folder or the school's web site. */
    classMode: 'local' as ClassMode,
    tlInfo: { qr_code_url: '', nick_name: '' } as Mentor,
  }),
  keeps: [
    'noviceGuide',
    'isWisdom',
    'checkUpdateStatus',
    'checkUpdateFlag',
    'lastCheckUpdateTime',
    'classMode',
  ],

  actions: {
    /** Takes over the stored record. */
    setUser() {
      const user: User = { ...(pageStore.get('user') as User | undefined) }
      user.has_guided = Boolean(user.has_guided)
      user.update_default_passwd ??= 0
      this.user = user
      $tracker.addDefaultParams({ version: portalVersion, user_id: user.id && Number(user.id) })
    },
    setToken(token: string) {
      // One child's record must never show, or be saved, as another's.
      if (token && token !== pageStore.get('token')) studentLeaves()
      if (token) pageStore.set('token', token)
      this.token = token
      this.loginEnded = false
    },
    setNoviceGuide() {
      this.noviceGuide = true
      pageStore.set('noviceGuide', 1)
    },

    /** Signs in with the given token, else with the one of the last run. */
    async logIn(token = storedToken()) {
      this.setToken(token)
      if (!token) return
      const reply = await $Ajax.GetCanShowTrialClass().catch(() => undefined)
      if (reply) this.trialed = reply.data.should_show_trial_class
    },
    logOut() {
      $Ajax.Logout({ login: this.token }).catch(() => {})
      pageStore.remove('token')
      studentLeaves()
      // The log no longer names the student.
      this.setUser()
    },
    loadProfile(): Promise<void> {
      this.setUser()
      const own = this.askProfile().finally(() => {
        if (asking === own) asking = undefined
      })
      asking = own
      return own
    },
    /** The student as the service knows it; fails when that cannot be had, and asks anew the next time. */
    async student(): Promise<User> {
      const { token } = this
      if (!this.profileLoaded) await (asking ?? this.loadProfile())
      if (!this.profileLoaded || token !== this.token) throw new Error('The profile cannot be had')
      return this.user
    },
    /**
     * For a save, which sends the whole record: what another device has changed since the start must not be taken back.
     * Without an answer it is the student as known.
     */
    async newestStudent(): Promise<User> {
      const { token } = this
      const reply = this.profileLoaded
        ? await $Ajax.GetProfile({ timeout: patience }).catch(() => undefined)
        : undefined
      if (token !== this.token) throw new Error('The student has left')
      if (reply) this.takeProfile(reply)
      return this.student()
    },
    takeProfile({ user, tl_info }: { user: Student; tl_info?: Mentor }) {
      pageStore.set('user', user)
      $localStore.set('user', user)
      if (tl_info) $localStore.set('tlInfo', tl_info)
      this.tlInfo = { ...(tl_info ?? (pageStore.get('tlInfo') as Mentor | undefined)) }
      this.setUser()
      this.profileLoaded = true
      setMonitoringUser(user.id)
      $EventBus.emit('GetUsersProfile')
    },
    async askProfile() {
      try {
        const reply = await $Ajax.GetProfile()
        const { user } = reply
        this.takeProfile(reply)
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
    async loadIntegrals() {
      if (!this.token) return
      const counts = askIntegrals()
      const reply = await $Ajax.GetIntegralsInfo().catch(() => undefined)
      if (reply && counts()) this.integrals = reply.data.user_integrals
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
export function storedToken(): string {
  return String(pageStore.get('token') ?? '')
}
