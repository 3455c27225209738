import type { LessonVideo } from '#common/school/lesson'

/** What the pages hand to a player. */
export interface VideoProps {
  videoData?: Partial<Pick<LessonVideo, 'name' | 'cover_url'>> | undefined
  videoUrl: string
  /** Shows the title. */
  visibility: boolean
  /** Launch parameters of a homework; with them the player offers to open it. */
  homeworkParams?: string
  /** Where the homework was opened from. */
  source?: string
  /** Workspace of the homework: "python", "rovik", or else blocks. */
  type?: string
}
