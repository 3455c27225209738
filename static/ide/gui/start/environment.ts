import { deployment } from '#common/deployment'
import { isIpad } from '../kit/device'
import { hostPage, idePage, isFramed } from '../page'
import { ideSettings } from './settings'

/** Addresses of everything that the IDE asks. */
export interface Endpoints {
  assetsBase: string
  requestBase: string
  /** Lists of the sound and picture files that the asset host holds. */
  audioUri?: string
  imageUri?: string
  /** Page of a published work; its id is appended. */
  projectDetail: string
  webSocket: string
  logUrl: string
  integralsUrl: string
}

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

/** The block IDE's endpoints; a development deployment sets its own origins, the paths differ by themselves. */
export function blockEndpoints(development: boolean): Endpoints {
  const { apiOrigin, siteOrigin, assetsOrigin, logStore } = deployment()
  const ownSite = isIpad || (ideSettings.teacherHost !== '' && location.host === ideSettings.teacherHost)
  const lists = development ? ['audios', 'images'] : ['remote_audio_index', 'remote_image_index']
  return {
    assetsBase: `${assetsOrigin}/assets`,
    requestBase: development ? `${siteOrigin}/api/v1/` : `${ownSite ? location.origin : siteOrigin}/student`,
    audioUri: `${assetsOrigin}/ide/api/${lists[0]}.json`,
    imageUri: `${assetsOrigin}/ide/api/${lists[1]}.json`,
    projectDetail: `${siteOrigin}/works/workDetail?id=`,
    webSocket: `${siteOrigin.replace(/^http/, 'ws')}/websocket`,
    logUrl: logStore,
    integralsUrl: `${apiOrigin}/v1/integrals/student/integrals/bestowal`,
  }
}

/** On the web site the student API is asked in development as elsewhere; a page of the local server asks that one. */
export function webEndpoints(development: boolean): Endpoints {
  const isLocalServer = development && ['localhost:8601', '127.0.0.1:8601'].includes(location.host)
  const { requestBase } = blockEndpoints(false)
  return {
    ...blockEndpoints(development),
    requestBase: isLocalServer ? `${location.origin}/student` : requestBase,
  }
}
