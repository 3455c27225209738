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

/** Whether version `a` is newer than `b`; of two that are equal as far as they go, the longer one is. */
export function isNewerVersion(a: string, b: string): boolean {
  if (!a || !b) return false
  const [left, right] = [a, b].map(version => version.split('.').map(Number)) as [number[], number[]]
  const differing = left.findIndex((part, index) => index < right.length && part !== right[index])
  return differing < 0 ? left.length > right.length : left[differing]! > right[differing]!
}
