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
  scratch_url: string
  cover_url?: string
  description?: string | null
  operation_guide?: string | null
}

/** The service's endpoints; each answers the reply's body. */
export interface IdeApi {
  getUserInfo(query: { token: string }): Promise<{ user?: UserProfile }>
  getUserProjects(query: {
    per: number
    page: number
    token: string
  }): Promise<{ projects?: WorkEntry[]; total: number }>
}

/** Method, path on the student API, and path behind the development servers' gateway. */
const endpoints = {
  getUserInfo: ['get', 'users:profile', 'scratch-server/student/users:profile'],
  getUserProjects: ['get', 'projects', 'scratch-server/student/projects'],
} as const satisfies Record<keyof IdeApi, ['get' | 'post' | 'delete', string, string]>

export function createIdeApi(http: IdeHttp, isDev: boolean): IdeApi {
  const calls = Object.entries(endpoints).map(([name, [method, path, developmentPath]]) => [
    name,
    (argument: object) => http[method](isDev ? developmentPath : path, argument),
  ])
  return Object.fromEntries(calls)
}
