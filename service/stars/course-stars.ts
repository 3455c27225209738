/** Stars that students have won in each course: student, course, kind of the reward. */
export type CourseStars = Record<string, Record<string, Record<string, number>>>

/** Stars for each kind of reward; kinds not named here give one. */
const grants: Record<number, number> = {
  1: 3,
  2: 2,
  3: 2,
  4: 2,
  5: 5,
  6: 10,
  7: 15,
  8: 20,
  9: 10,
  11: 15,
  12: 2,
}
export const starsFor = (kind: number): number => grants[kind] ?? 1

/** The end of a lesson is celebrated with a count of these. */
export const endsLesson = (kind: number): boolean => kind >= 5 && kind <= 8

const names: Record<number, string> = {
  1: '一次答对题目',
  2: '答对题目',
  3: '自由创作',
  4: '圆桌讨论',
  9: '发布作品',
  11: '发布作品和创作想法',
}

/** The rewards of one course, as the student reads them. */
export function details(byKind: Record<string, number> = {}): { desc: string; num: number }[] {
  const sums = new Map<string, number>()
  for (const [kind, num] of Object.entries(byKind)) {
    const desc = endsLesson(Number(kind)) ? '课堂表现' : (names[Number(kind)] ?? '其它奖励')
    sums.set(desc, (sums.get(desc) ?? 0) + num)
  }
  return [...sums].map(([desc, num]) => ({ desc, num }))
}
