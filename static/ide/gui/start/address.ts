import { decodeText, parseQuery } from '#common/query'
import { hostPage } from '../page'

/** A parameter of the host page's address, else of our own; the part after "#" does not count. */
export function getQueryVariable(name: string): string {
  return parseQuery(hostPage.location.search)[name] ?? parseQuery(location.search)[name] ?? ''
}

/** Author mode: sprites, backdrops and scripts can be locked and unlocked. */
export function isDebug(): boolean {
  return getQueryVariable('debug') === 'true'
}

/**
 * The project file that an address names, up to the next "&"; 0 is the default project. Written plainly it is taken as
 * it stands, since it may hold escapes of its own.
 */
export function projectIdIn(address: string): string | 0 {
  const file = /[?&]projectId=([^&]+)/.exec(address)?.[1] ?? 0
  return file && /^[a-z]+%3a/i.test(file) ? decodeText(file) : file
}

/** The work that the project has been copied from, or "": it lends its name and texts, and a save makes a new one. */
export const copiedWorkId = (): string => getQueryVariable('copy_of')

/** The work on the service that the page's project is, or "". */
export function workIdIn({ search }: Location): string {
  // A host that names the file names the work with it; what else stands in its own address may belong to another file.
  return parseQuery(search).project_id ?? getQueryVariable('project_id')
}
