/** What a host may say about a save; every field is optional. Spelled so by hosts outside this project, too. */
export interface SaveOptions {
  relation_id?: string | number | null
  operation_guide?: string | null
  description?: string | null
  /**
   * "COURSE_SUBMIT" hands in what was made in class, "HOMEWORK" belongs to a homework, all else makes a new work.
   * Without a type the open work is saved as what it is.
   */
  type?: string | null
  /** Leaves out the files that the asset host holds anyway. */
  noNeedRes?: boolean
  onUploadProgress?(stage: number, value: number): void
  /** A project that is not open takes the open one's place, and becomes a new work, with this id if it has one. */
  closedProject?: { file: Blob; name: string; id?: string; cover?: Blob }
}

/** Spelled so by the service; hosts read it, too. */
export interface SaveReply {
  project: {
    id: number | string
    scratch_url: string
    cover_url: string
    /** In the robot IDE, in place of `scratch_url`. */
    projects_url?: string
  }
  sequence?: number
}
