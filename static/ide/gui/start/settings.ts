import { deployment } from '#common/deployment'

/** Settings of a deployment that only the IDE reads. An empty text switches the thing off. */
export interface IdeSettings {
  /** Pages on a host of this domain use the development servers. */
  developmentDomain: string
  /** The teachers' site answers the student API on its own origin. */
  teacherHost: string
  /** Loader of the map service, without its query, and the key for it. */
  mapLoader: string
  mapKey: string
  /** What the student may read when the browser cannot draw the stage. */
  webGlArticle: string
  browserDownload: string
  /** The school's mini program, in which the QR picture of a work opens it. */
  miniProgramId: string
  /** Origin of the pictures that introduce the themes of the material library. */
  themeImageBase: string
}

const defaults: IdeSettings = {
  developmentDomain: '',
  teacherHost: '',
  mapLoader: '',
  mapKey: '',
  webGlArticle: 'https://developer.mozilla.org/zh-CN/docs/Web/API/WebGL_API',
  browserDownload: `${deployment().siteOrigin}/download`,
  miniProgramId: '',
  themeImageBase: deployment().assetsOrigin,
}

export const ideSettings: IdeSettings = {
  ...defaults,
  ...deployment().ide,
}
