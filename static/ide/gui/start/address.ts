import { hostPage } from '../page'

/** A parameter of the host page's address, else of our own; the part after "#" does not count. */
export function getQueryVariable(name: string): string {
  return find(hostPage.location.search, name) ?? find(location.search, name) ?? ''
}

function find(query: string, name: string): string | undefined {
  const parameter = query
    .slice(1)
    .split('&')
    .find(text => text.split('=', 1)[0] === name)
  if (parameter === undefined) return undefined
  const value = parameter.slice(name.length + 1)
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

/** Author mode: sprites, backdrops and scripts can be locked and unlocked. */
export function isDebug(): boolean {
  return getQueryVariable('debug') === 'true'
}

/** The project file that an address names, as it stands there up to the next "&"; 0 is the default project. */
export function projectIdIn(address: string): string | 0 {
  return /[?&]projectId=([^&]+)/.exec(address)?.[1] ?? 0
}
