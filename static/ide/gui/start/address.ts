import { parseQuery } from '#common/query'
import { hostPage } from '../page'

/** A parameter of the host page's address, else of our own; the part after "#" does not count. */
export function getQueryVariable(name: string): string {
  return parseQuery(hostPage.location.search)[name] ?? parseQuery(location.search)[name] ?? ''
}

/** Author mode: sprites, backdrops and scripts can be locked and unlocked. */
export function isDebug(): boolean {
  return getQueryVariable('debug') === 'true'
}

/** The project file that an address names, as it stands there up to the next "&"; 0 is the default project. */
export function projectIdIn(address: string): string | 0 {
  return /[?&]projectId=([^&]+)/.exec(address)?.[1] ?? 0
}
