import type { Program, SavedWork } from '#common/school/work'

export interface Work extends SavedWork {
  student: number
  description: string
  operation_guide: string
  relation_id: string | number | null
  offline_class_id?: number
  /** 0 blocks, 1 Python, 2 robot. */
  project_subordinate: number
  cover_url: string
  updated: number
  program: Program | null
}

export interface WorkTables {
  works: Work[]
  /** Ids given out for works that are not saved yet, with their students. */
  reserved: Record<string, number>
  nextId: number
}

/** Texts travel percent-encoded as a whole; one that does not decode is taken as it stands. */
export function decodeText(text: string | null | undefined): string | undefined {
  if (text === null || text === undefined) return undefined
  try {
    return decodeURI(text)
  } catch {
    return text
  }
}
