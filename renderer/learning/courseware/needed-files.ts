import { addressesIn, type CoursewareLink, isPage } from '#common/courseware'
import type { Course } from '#common/school/lesson'

/** What a course needs in class: the projects of its tasks, whatever its questions show, and its videos. */
export function linksOf({ samples, questions, videos }: Partial<Course>): CoursewareLink[] {
  const shown = JSON.stringify(questions ?? []).match(addressesIn) ?? []
  return [
    ...(samples ?? []).flatMap(({ project_url: url }) => (url ? [{ type: 'bin', url } as const] : [])),
    ...shown.flatMap(url => (isPage(url) ? [] : [{ type: 'pic', url } as const])),
    ...(videos ?? []).map(({ id }) => ({ type: 'video', id }) as const),
  ]
}
