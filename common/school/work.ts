/** Works and homework. Fields and texts are spelled so by the service. */

/** A student's saved work. */
export interface SavedWork {
  id: number
  name: string
  type: 'NORMAL' | 'HOMEWORK' | 'COURSE_SUBMIT'
  /** Spelled so by the service. */
  status: 'DRAFT' | 'SUBMITTED' | 'FINISHED' | 'FAILD'
  scratch_url: string
  /** ISO date and time of the first save. */
  create_time?: string
  cover_url?: string
  description?: string | null
  operation_guide?: string | null
  study_schedule_id?: number | null
  homework_id?: number | null
  /** What everybody sees of it, once it is published. */
  program?: Program | null
  /** The lesson that it was made in. */
  study_schedule?: { course?: { title?: string } }
  /** The task that it answers. */
  homework?: Pick<Homework, 'op_intro' | 'description'>
}

/** What the object storage tells the school once a work's file is complete. Texts travel percent-encoded as a whole. */
export interface SaveRecord {
  project: {
    name: string
    /** The work to change; empty for a new one. */
    id: string | null
    /** The homework or the lesson's sample that the work belongs to. */
    relation_id: string | number | null
    description?: string | null
    /** Null keeps the guide that the work has. */
    operation_guide?: string | null
    type: SavedWork['type']
    status: SavedWork['status']
    offline_class_id?: number
    project_subordinate?: number
  }
  token: string
  /** 1 makes a new work, 2 changes the one that `project.id` names. */
  op_type: 1 | 2
  /** 0 blocks, 1 Python, 2 robot. Robot and Python works say it here, the others in `project`. */
  project_subordinate?: number
  cover_url?: string
  /** Where the file lies; each kind of work has its own name for it. */
  scratch_url?: string
  projects_url?: string
}

export interface Program {
  id: number
  name: string
  summary?: string
  /** Address of a spoken note; empty without one. */
  audio_url?: string
}

/** What a homework begins with. */
export interface Homework {
  scratch_url: string
  name?: string
  description?: string
  /** What is to be done. */
  op_intro?: string
  /** Address of a picture that shows it. */
  prompt?: string
  cover_url?: string
  /** Explains the homework; the student watches it first. */
  video_url?: string
}

/** The work that a student has handed in last for a lesson. */
export interface LastSubmit {
  project?: { id: number; name: string; operation_guide?: string | null; description?: string | null } | null
  has_issued?: boolean
  /** Stars for publishing it, without and with a spoken note. */
  integrals_num?: number
  with_audio_integrals_num?: number
}
