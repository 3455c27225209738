import type { CourseKind } from '../course-kind'

export interface LaunchPlace {
  /** Address of the portal's own page. */
  portal: string
  /** Origin of the school's web site. */
  site: string
  token: string
  /** Pairs for the class client, joined by "&", as the caller wrote them. */
  params: string | null
}

const routes: Record<CourseKind, string> = { scratch: 'scratch', python: 'pythonClass', rovik: 'rovik' }

/**
 * The addresses of the class client for one launch, on the school's site and in the application's folder. The local
 * one carries the params before and behind "#": its readers look at either place.
 */
export function launchAddresses(kind: CourseKind, { portal, site, token, params }: LaunchPlace) {
  const login = `token=${encodeURIComponent(token)}`
  const pairs = params ?? ''
  const page = new URL('../static/web/index.html', portal).href
  const online = {
    scratch: `${site}/scratch?${login}&baseUrl='${site}/student/'&${pairs}`,
    python: `${site}/scratch/pythonClass?${login}&${pairs}`,
    rovik: '',
  }
  return {
    online: online[kind],
    local: `${page}?${login}&baseUrl=${site}/student/&${pairs}#/${routes[kind]}?${pairs}`,
  }
}

/** The page that takes the place of a class window when the portal itself runs on the school's site. */
export function webAddress(host: string, userAgent: string, token: string, params: string | null): string {
  const build = Number(/编译版本号:([^,]*)/.exec(userAgent)?.[1])
  return `https://${host}${build >= 232 ? '/ide_v2' : '/scratch'}?token=${encodeURIComponent(token)}&${params ?? ''}`
}
