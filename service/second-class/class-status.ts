import { type AgoraSocketEvent, AgoraSocketEvents, type MemberStatus } from '#common/school/second-class'
import { newSlides, type Slides } from './slides'

/** What the class server keeps of one lesson. */
export interface ClassStatus {
  /** Booked start of the lesson, in seconds: the next one of the same class begins anew. */
  time?: number
  members: Record<string, MemberStatus>
  slides: Slides
}

export function newClassStatus(): ClassStatus {
  return { members: {}, slides: newSlides() }
}

const noVideo = { current_time: 0, farest_time: 0, next_questions_id: '', video_id: '' }

/** Takes what a student's page tells into the record. */
export function keepStatus(
  lesson: ClassStatus,
  member: string,
  event: AgoraSocketEvent,
  data: unknown,
): void {
  const fields = data as Record<string, number>
  if (event === AgoraSocketEvents.STU_JOIN && fields.time !== lesson.time)
    Object.assign(lesson, newClassStatus(), { time: fields.time })
  const status = (lesson.members[member] ??= {})
  const { video = noVideo } = status
  if (event === AgoraSocketEvents.STU_RECEIVED_REWARDS) status.star = fields.count!
  if (event === AgoraSocketEvents.MODE_ROUND_TABLE) status.is_in_round_table = Boolean(fields.status)
  if (event === AgoraSocketEvents.MODE_PPT_ILLUSTRATE) {
    status.is_in_ppt_mode = Boolean(fields.status)
    // Who has drawn along does so no more.
    if (!fields.status) status.is_ppt_helpers = false
  }
  if (event === AgoraSocketEvents.STU_FINISHED_COURSE) delete status.video
  if (event === AgoraSocketEvents.STU_DOING_EXERCISE)
    status.video = { ...video, next_questions_id: fields.question_id! }
  if (event === AgoraSocketEvents.STU_WATCHING_COURSE_VIDEO) {
    const { current, course_id } = fields
    const farest_time = Math.max(video.farest_time, current!)
    status.video = { ...video, current_time: current!, farest_time, video_id: course_id! }
  }
}
