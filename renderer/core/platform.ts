import { getBrowserInfo } from '#common/browser-info'

/** Raised together with the one in package.json, and with what `shownVersion` says. */
export const portalVersion = '1.27.7'
const installedVersion = globalThis.tavomiDesktop?.facts.version
/** As the student sees it, with its build. The desktop client may be packed under another one. */
export const shownVersion =
  installedVersion && installedVersion !== portalVersion ? installedVersion : '1.27.7.11491'

export const isDev = import.meta.env.DEV

/** The tablet app puts a bridge object on the page's window. */
export const isTabletApp = 'tavomi' in globalThis
export const isDesktopClient = !isTabletApp && getBrowserInfo().browser === '塔沃米优vu'
/** The same pages on the school's web site, where the tablet app has them from too. */
export const isWebBuild = !isDesktopClient

export const isMac = globalThis.tavomiDesktop?.facts.os === 'darwin'
export const isWindows = globalThis.tavomiDesktop?.facts.os === 'win32'
