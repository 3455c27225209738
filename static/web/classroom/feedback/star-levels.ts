import type { FeedbackQuestion } from '#common/school/feedback'

export interface StarLevel {
  desc: string
  tags: string[]
}

const lowest: StarLevel = { desc: '', tags: [] }

/** What one to five stars mean. A level that the question doesn't name is like the one below. */
export function levelsOf({ stars }: Pick<FeedbackQuestion, 'stars'>): StarLevel[] {
  const levels: StarLevel[] = []
  for (let number = 1; number <= 5; number++) {
    const named = stars.find(({ star_num }) => star_num === number)
    levels.push(named ? { desc: named.desc, tags: named.tags ?? [] } : (levels.at(-1) ?? lowest))
  }
  return levels
}
