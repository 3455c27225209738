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

/** What the object storage delivers after an upload. */
export interface SaveRecord {
  project: Partial<
    Pick<Work, 'relation_id' | 'type' | 'status' | 'offline_class_id' | 'project_subordinate'>
  > & {
    id?: string | number | null
    name?: string | null
    description?: string | null
    operation_guide?: string | null
  }
  token: string
  /** Robot and Python works say here which kind they are, the others in `project`. */
  project_subordinate?: number
  /** 1 makes a new work, 2 changes the one that `project.id` names. */
  op_type: number
  cover_url?: string
  scratch_url?: string
  projects_url?: string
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
