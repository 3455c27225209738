import type { Student } from '#common/school/student'

/** The signed-in student. The service may send further fields; a save sends them back as they came. */
export type User = Partial<Student> & { [field: string]: unknown }

/** May look around, but has no courses, orders, shop or help. */
export const demonstrationAccount = 1000037
