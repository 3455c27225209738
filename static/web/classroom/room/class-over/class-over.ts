import { RewardKind } from '../../../shell/vocabulary/classroom'

/** The teacher has rewarded the student for the lesson. The first kind after a reload says nothing new. */
export function endsLesson(now: number | null, before: number | null): boolean {
  if (before === null || now === null || now === before) return false
  return now >= RewardKind.classOverLevel0 && now <= RewardKind.classOverLevel3
}

const time = 2000

/** How many of the stars are there so many milliseconds after the first has set out. */
export function starsAfter(elapsed: number, totalCount: number): number {
  return Math.min(totalCount, Math.floor((elapsed / time) * totalCount))
}

export interface SummaryState {
  classType: 'scratch' | 'rovik' | 'python'
  /** Id of the work that was handed in. */
  projectId: number | undefined
  integrals: number
  /** Stars for showing the work on a phone; 0: none. */
  giveIntegralsNum: number
  /** The phone has read the code. */
  receiveStatus: boolean
}

/** What stands in the summary of a lesson. */
export function summaryOf(state: SummaryState) {
  const { classType, projectId, integrals, giveIntegralsNum, receiveStatus } = state
  const isBlockClass = classType === 'scratch'
  const hasCode = isBlockClass && projectId !== undefined
  return {
    total: integrals + (receiveStatus ? giveIntegralsNum : 0),
    divider: isBlockClass,
    code: hasCode,
    invitation: hasCode && giveIntegralsNum > 0 && !receiveStatus,
  }
}
