import { defineStore } from 'pinia'
import { getBrowserInfo } from '#common/browser-info'
import { readCookie, writeCookie } from '#common/cookies'
import { setMonitoringUser } from '#common/monitoring'
import type { Student } from '#common/school/student'
import { launchToken } from '../launch-params'
import { $Ajax } from '../server-api'

interface WebViewWindow {
  webkit?: { messageHandlers?: unknown }
}

/** Who is signed in, and where the page runs. */
export const useRootStore = defineStore('root', {
  state: () => ({
    /** One in the launch address takes the place of the cookie's. */
    token: launchToken() || (readCookie('token') ?? ''),
    /** The launch came through the application's own link, with a token. */
    isWisdom: false,
    user: {} as Partial<Student>,
    /** "iPadApp", "electron" or the browser's name. */
    shell: shellName(),
    /** The processor is overloaded: level meters and the own camera's picture stay off. */
    efficientMode: false,
  }),
  actions: {
    setUser(user: Partial<Student>) {
      this.user = { ...user, avatar_url: user.avatar_url ?? '' }
    },
    async loadProfile(options: { timeout?: number } = {}) {
      const reply = await $Ajax.GetProfile({ params: {}, ...options })
      const { user } = reply
      // Other pages of the origin read only these fields, and a long cookie would be dropped without a word.
      const { id, name, nickname, mobile, avatar_url } = user ?? {}
      writeCookie('user', JSON.stringify({ id, name, nickname, mobile, avatar_url }))
      this.setUser(user ?? {})
      if (user) setMonitoringUser(user.id)
      return reply
    },
  },
})

function shellName(): string {
  if ((window as WebViewWindow).webkit?.messageHandlers !== undefined) return 'iPadApp'
  return globalThis.tavomiDesktop ? 'electron' : getBrowserInfo().browser
}
