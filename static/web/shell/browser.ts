/** How browsers name themselves in their user agents, in small letters, and what we call them. */
const marks: [mark: string, name: string][] = [
  ['tavomi', 'tavoMi'],
  ['msie', 'IE'],
  ['trident', 'IE'],
  ['firefox', '火狐'],
  ['ubrowser', 'UC'],
  ['opera', '欧朋'],
  ['bidubrowser', '百度'],
  ['metasr', '搜狗'],
  ['tencenttraveler', 'QQ'],
  ['qqbrowse', 'QQ'],
  ['maxthon', '遨游'],
  ['edge', 'Edge'],
  ['chrome', 'Chrome'],
  ['safari', 'Safari'],
]

/** Name of the browser, or nothing for one that we don't know. */
export function checkBrowser(userAgent = navigator.userAgent): string | undefined {
  const text = userAgent.toLowerCase()
  const name = marks.find(([mark]) => text.includes(mark))?.[1]
  // This one gives itself out as Chrome in its user agent.
  const disguised = name === 'Chrome' && 'application/vnd.chromium.remoting-viewer' in navigator.mimeTypes
  return disguised ? '360' : name
}

export function isWin(): boolean {
  return ['Win32', 'Windows'].includes(navigator.platform)
}

export function isMac(): boolean {
  return !isIpad() && ['Mac68K', 'MacPPC', 'Macintosh', 'MacIntel'].includes(navigator.platform)
}

/** Its browser calls itself that of a Mac, which has no touch screen. */
export function isIpad(): boolean {
  const { userAgent, platform, maxTouchPoints } = navigator
  return /ipad/i.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1)
}

export function isSupportSystemScratch(): boolean {
  return true
}

export function isSupportBrowserScratch(): boolean {
  return ['Chrome', 'tavoMi'].includes(checkBrowser() ?? '')
}
