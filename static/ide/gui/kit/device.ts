import { hostPage } from '../page'

const agent = navigator.userAgent

/** In the tablet app. */
export const isIpad = agent.includes('iPad')
export const iPadApp = isIpad
/** In a window of the desktop client. The tablet app names itself alike. */
export const isQApp = hostPage.tavomiDesktop !== undefined
export const isMac = ['Mac68K', 'MacPPC', 'Macintosh', 'MacIntel'].includes(navigator.platform)
export const isWin = navigator.platform === 'Win32'

/** A screen of a tablet's width, whatever the size of the window. */
export function isPad(): boolean {
  return matchMedia('only screen and (min-device-width : 768px) and (max-device-width : 1440px)').matches
}
