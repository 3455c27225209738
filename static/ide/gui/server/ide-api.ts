/** The school's service, as the IDE asks it. Fields are spelled so by the service; the functions' names are ours. */

import type { AxiosRequestConfig } from 'axios'
import type { SpeechRequest } from '#platform/speech/service-recogniser'
import type { StorageCredentials } from '#platform/storage/connect'
import type { IdeHttp } from './ide-http'

export interface UserProfile {
  id: number
  name: string
  nickname: string
}

/** One of the student's own works as the service lists it. */
export interface WorkEntry {
  id: number
  name: string
  type: string
  status?: string
  scratch_url: string
  /** In the robot IDE, in place of `scratch_url`. */
  projects_url?: string
  cover_url?: string
  description?: string | null
  operation_guide?: string | null
}

/** The newer endpoints wrap their answer; a `code` other than 0 is a refusal. */
export interface Wrapped<Data> {
  code: number
  message?: string
  data?: Data
}

/** The catalogue's tags. */
export type MaterialsMenu = Partial<
  Record<'characters' | 'sprites' | 'backgrounds' | 'audios', { id: string | number; title: string }[]>
>

/** A list repeats its key. */
interface MaterialQuery {
  category_id?: string | number
  tags?: string[]
  type?: string
  types?: string[]
  page: number
  per: number
}

/** The service's endpoints; each answers the reply's body. */
export interface IdeApi {
  getUserInfo(query: { token: string }): Promise<{ user?: UserProfile }>

  getUserProjects(query: {
    per: number
    page: number
    token: string
    project_subordinate?: number
  }): Promise<{ projects?: WorkEntry[]; total: number }>
  /** One of the student's own works. */
  getProjectInfo(query: { id: string | number; token: string }): Promise<{ project?: WorkEntry }>
  /** Credentials for one upload; `bz_id` says of what. */
  getOssSts(body: { token: string; bz_id: number }): Promise<Wrapped<StorageCredentials>>
  /** Texts that are null stay as the work has them. */
  publish(body: {
    program: {
      name: string | null
      description: string | null
      operation_guide: string | null
      project_id: string | number
    }
    token: string
  }): Promise<{ program?: { id: number } }>
  /** A QR picture that opens the work in the school's mini program. */
  getCommunityUserQrCode(body: {
    app_id: string
    project_id: number
    is_hyaline: boolean
    page: string
    is_add_integrals?: 1
  }): Promise<Wrapped<{ url?: string }>>
  /** An id for a work that is not saved yet. */
  getProjectId(query: { token: string; type: 1 }): Promise<Wrapped<{ project_id: number }>>
  /** Reward stars. */
  grantIntegrals(body: {
    add_user_id_list: number[]
    role_type: number
    relation_id: number
    relation_type_id: number
    /** Asked for again with the same, they count once, where the service knows this field. */
    request_id: string
  }): Promise<Wrapped<{ give_integrals_num: number }>>

  getMaterialsMenu(): Promise<MaterialsMenu>
  getMaterials(query: MaterialQuery): Promise<{ materials?: unknown[]; total: number }>
  /** The student's own materials. */
  materialsUser(query: { token: string } & MaterialQuery): Promise<{ materials?: unknown[]; total: number }>
  /** A form with the fields `files` and `token`. */
  uploadResources(form: FormData): Promise<{ access_urls: string[] }>
  uploadMaterialsBatch(body: { token: string; materials: unknown[] }): Promise<unknown>
  deleteMaterial(query: { id: string | number; token: string }): Promise<unknown>
  /** Recognises a recording, the base64 text of a WAV file. */
  speech2Text(body: SpeechRequest): Promise<{ data?: unknown }>
}

type Endpoint =
  | ['get' | 'delete', path: string, developmentPath: string]
  | ['post', path: string, developmentPath: string, options?: AxiosRequestConfig]

/** Method, path on the student API, and path behind the development servers' gateway. ":id" stands for the argument's. */
const endpoints = {
  getUserInfo: ['get', 'users:profile', 'scratch-server/student/users:profile'],
  getUserProjects: ['get', 'projects', 'scratch-server/student/projects'],
  getProjectInfo: ['get', 'projects/:id', 'projects/:id'],
  getOssSts: ['post', 'common_auth_sts', 'ossmgr/api/oss/common_auth_sts', { repeatable: true }],
  publish: ['post', 'programs', 'scratch-server/student/programs'],
  getCommunityUserQrCode: ['post', 'getCommunityUserQrCode', 'student/student/getCommunityUserQrCode'],
  getProjectId: ['get', 'project/gen_id', 'student/student/project/gen_id'],
  getMaterialsMenu: ['get', 'materials:menu', 'scratch-server/student/materials:menu'],
  getMaterials: ['get', 'materials', 'scratch-server/student/materials'],
  materialsUser: ['get', 'materials:user', 'scratch-server/student/materials:user'],
  uploadResources: ['post', 'upload_mt', 'scratch-server/student/upload_mt'],
  uploadMaterialsBatch: ['post', 'materials:batch', 'scratch-server/student/materials:batch'],
  deleteMaterial: ['delete', 'materials/:id', 'scratch-server/student/materials/:id'],
  speech2Text: ['post', 'xfyun', 'scratch-server/student/xfyun'],
} as const satisfies Record<Exclude<keyof IdeApi, 'grantIntegrals'>, Endpoint>

export function createIdeApi(http: IdeHttp, integralsUrl: string, isDev: boolean): IdeApi {
  const calls = Object.entries<Endpoint>(endpoints).map(
    ([name, [method, path, developmentPath, options]]) => [
      name,
      (argument: { id?: string | number } = {}) => {
        const address = (isDev ? developmentPath : path).replace('/:id', `/${argument.id}`)
        return method === 'post' ? http.post(address, argument, options) : http[method](address, argument)
      },
    ],
  )
  return {
    ...Object.fromEntries(calls),
    // Lies outside the student API, in both environments.
    grantIntegrals: (grant: object) => http.post(integralsUrl, grant),
  }
}
