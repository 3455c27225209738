import type { Course } from '#common/school/lesson'

export type CourseKind = 'scratch' | 'python' | 'rovik'

export type CourseType = Pick<Course, 'type' | 'classification'>

/** The workspace that a course's lessons open in: the one reading of `type` and `classification` in the portal. */
export function courseKind(course: CourseType | undefined | null): CourseKind {
  if (course?.type === 12) return 'python'
  if (course?.type === 10 && course.classification === 102) return 'rovik'
  return 'scratch'
}

/** In reports a type of its own stands for the robot. Everywhere else that one is a block class. */
export function reportedKind(course: CourseType | undefined | null): CourseKind {
  return course?.type === 13 ? 'rovik' : courseKind(course)
}

/** Whether the tablet app may attend such a lesson. */
export function tabletMayAttend({ type, classification }: CourseType): boolean {
  return (type === 10 && classification === 101) || type === 13
}
