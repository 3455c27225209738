import type { Course } from '#common/school/lesson'
import { getLaunchParam } from './launch-params'
import { useRootStore } from './stores/root'
import { CourseClassification, CourseType } from './vocabulary/classroom'

/** The class pages by the names of their routes. */
export const classRoutes = { scratch: '/', rovik: '/rovik', pythonClass: '/pythonClass' } as const
export type ClassRoute = keyof typeof classRoutes

export interface RedirectPlace {
  /** The class route that the page is on; an empty text when it shall enter the class in any case. */
  route: string
  /** The page's own address. */
  page: string
  token: string
  /** The page was opened for this homework. */
  homeworkId?: string
}

type CourseKind = Pick<Course, 'type' | 'classification'>

/** Where a page has to go for this course, or nothing when it is right where it is. */
export function courseAddress(course: CourseKind, place: RedirectPlace): string | undefined {
  const { origin, pathname, hash, protocol } = new URL(place.page)
  const online = protocol === 'https:'
  const target = routeOf(course, online)
  // A homework page moves even to its own route: there it is a class page.
  if (place.route && (!target || (target === place.route && !place.homeworkId))) return
  // Without another page to go to, this one enters the class, loaded anew.
  const path = target ? classRoutes[target] : hash.slice(1).split('?')[0] || classRoutes.scratch
  const token = `token=${encodeURIComponent(place.token)}`
  return online ? `${origin}/scratch/#${path}?${token}` : `${origin}${pathname}?${token}#${path}`
}

/**
 * The class route that a course belongs on; none for kinds that this client does not know.
 * @param online on the school's web site, which has the block classroom alone
 */
export function routeOf(course: CourseKind, online: boolean): ClassRoute | undefined {
  const route = ownRoute(course)
  return online && route !== 'scratch' ? undefined : route
}

function ownRoute({ type, classification }: CourseKind): ClassRoute | undefined {
  // The number by which the portal knows Python courses; a robot course comes with a classification.
  if (type === CourseType.python || type === CourseType.rovik) return 'pythonClass'
  if (type !== CourseType.scratch) return
  if (classification === CourseClassification.scratch) return 'scratch'
  if (classification === CourseClassification.rovik) return 'rovik'
}

/** Moves the page when the course belongs to another class route, and answers the course's type. */
export function redirectByCourseType(course: CourseKind, route = ''): number | undefined {
  const address = courseAddress(course, {
    route,
    page: location.href,
    token: useRootStore().token,
    homeworkId: getLaunchParam('homeworkId'),
  })
  if (address) {
    const sameDocument = address.split('#')[0] === location.href.split('#')[0]
    location.replace(address)
    // What differs only behind "#" would not load the page afresh.
    if (sameDocument) location.reload()
  }
  return course.type
}
