import { deployment } from '#common/deployment'
import { isIpad } from '../kit/device'
import { ideSettings } from '../start/settings'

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
