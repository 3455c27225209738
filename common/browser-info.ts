export interface BrowserInfo {
  /** The client names itself before the engine it runs on, and is reported as "塔沃米优vu". */
  browser: string
  ver: string
  isElectron: boolean
  system: 'win' | 'mac' | 'chromeOS'
}

const names: Record<string, string> = { version: 'safari', tavomi: '塔沃米优vu' }

export function getBrowserInfo(userAgent = navigator.userAgent): BrowserInfo {
  const text = userAgent.toLowerCase()
  const [, word = '', ver = ''] =
    /(tavomi|electron|msie|firefox|chrome|opera|version).*?([\d.]+)/.exec(text) ?? []
  return {
    browser: names[word] ?? word,
    ver,
    isElectron: text.includes('electron'),
    system: text.includes('windows') ? 'win' : text.includes('cros') ? 'chromeOS' : 'mac',
  }
}

/** The client as the records of device checks name it. */
export function clientText(): string {
  const { browser, ver, system } = getBrowserInfo()
  return `app:${browser},version:${ver},system:${system},`
}
