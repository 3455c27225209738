import { defineStore } from 'pinia'
import { getBrowserInfo } from '#common/browser-info'
import { readCookie, writeCookie } from '#common/cookies'
import { setMonitoringUser } from '#common/monitoring'
import type { Student } from '#common/school/student'
import { getRouteParam, launchToken } from '../launch-params'
import { $Ajax } from '../server-api'

interface WebViewWindow {
  webkit?: { messageHandlers?: unknown }
}

/** Who is signed in, and where the page runs. */
export const useRootStore = defineStore('root', {
  state: () => ({
    token: readCookie('token') ?? '',
    /** The launch came through the application's own link, with a token. */
    isWisdom: false as boolean | string,
    user: {} as Partial<Student>,
    /** Letters of the options of choice questions. */
    capital: [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'],
    /** "iPadApp", "electron" or the browser's name. */
    shell: '',
    /** The processor is overloaded: level meters and the own camera's picture stay off. */
    efficientMode: false,
  }),
  actions: {
    setUser(user: Partial<Student>) {
      this.user = { ...user, avatar_url: user.avatar_url ?? '' }
    },
    setToken(token: string) {
      this.token = token
    },
    setIsWisdom(value: boolean | string) {
      this.isWisdom = value
    },
    SET_SHELL(shell: string) {
      this.shell = shell
    },
    SET_EFFICIENT_MODE(on: boolean) {
      this.efficientMode = on
    },
    async GetUsersProfile() {
      const reply = await $Ajax.GetProfile({ params: {} })
      const { user } = reply
      // Other pages of the origin read only these fields, and a long cookie would be dropped without a word.
      const { id, name, nickname, mobile, avatar_url } = user ?? {}
      writeCookie('user', JSON.stringify({ id, name, nickname, mobile, avatar_url }))
      this.setUser(user ?? {})
      if (user) setMonitoringUser(user.id)
      return reply
    },
    /** A token in the launch address takes the place of the cookie's. */
    GET_URL_TOKEN() {
      const token = launchToken()
      if (token) this.setToken(token)
    },
    GET_URL_WISDOM() {
      const value = getRouteParam('iswisdom')
      if (value) this.setIsWisdom(value)
    },
    GET_SHELL() {
      const tablet = (window as WebViewWindow).webkit?.messageHandlers !== undefined
      this.SET_SHELL(tablet ? 'iPadApp' : globalThis.tavomiDesktop ? 'electron' : getBrowserInfo().browser)
    },
  },
})
