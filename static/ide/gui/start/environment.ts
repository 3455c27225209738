import { hostPage, idePage, isFramed } from '../page'
import { ideSettings } from './settings'

interface Surroundings {
  framed: boolean
  /** The environment of the page around the frame. */
  outer?: string
  host: string
  debugEnv?: unknown
  developmentDomain: string
}

/** "dev" for the development servers, "prod" or another text of the host for all else. */
export function environmentOf(page: Surroundings): string {
  if (page.debugEnv === true || page.host.includes('localhost')) return 'dev'
  if (page.developmentDomain && page.host.includes(page.developmentDomain)) return 'dev'
  return (page.framed && page.outer) || 'prod'
}

export const ENV = environmentOf({
  framed: isFramed,
  outer: hostPage.NODE_ENV,
  host: location.host,
  debugEnv: idePage.debugEnv,
  developmentDomain: ideSettings.developmentDomain,
})
export const isDev = ENV === 'dev'
