import type { LoadRequest } from '#main/python/load-request'

/** The name of a work that has none. */
export const unnamed = '新作品'

/** The name of a project that comes without one. */
export const usualName = 'python项目'

/** The name of a project whose files don't bring one. */
export function projectName(request: LoadRequest): string {
  return request.type === 2 || request.type === 5 ? workTitle(request.title) : usualName
}

/** The project's name as the header shows it. */
export function workTitle(projectName: string): string {
  return projectName.replace(/\.csp$/, '').replace(/\.py$/, '')
}
