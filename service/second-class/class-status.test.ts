/*
 * Passes events to keepStatus and compares the members it leaves in the lesson, which it changes
 * in place.
 */
import { expect, test } from 'vitest'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { keepStatus, newClassStatus } from './class-status'

test('the class server keeps the stars and the place in the video until the next lesson', () => {
  const lesson = newClassStatus()
  const tell = (event: Parameters<typeof keepStatus>[2], data: object) =>
    keepStatus(lesson, 'u-1', event, data)
  tell(events.STU_JOIN, { time: 100 })
  tell(events.STU_RECEIVED_REWARDS, { count: 3 })
  tell(events.STU_WATCHING_COURSE_VIDEO, { current: 9, course_id: 31 })
  tell(events.STU_DOING_EXERCISE, { question_id: 71 })
  // Going back from 9 to 4 moves current_time, while farest_time stays at max(9, 4) = 9.
  tell(events.STU_WATCHING_COURSE_VIDEO, { current: 4, course_id: 31 })
  // The time is still 100, so stars and video survive a second join.
  tell(events.STU_JOIN, { time: 100 })
  const video = { current_time: 4, farest_time: 9, next_questions_id: 71, video_id: 31 }
  expect(lesson.members).toEqual({ 'u-1': { star: 3, video } })
  tell(events.STU_FINISHED_COURSE, {})
  expect(lesson.members).toEqual({ 'u-1': { star: 3 } })
  // A new time empties the members; the one who joins then gets a fresh {}, so star 3 is gone.
  tell(events.STU_JOIN, { time: 200 })
  expect(lesson.members).toEqual({ 'u-1': {} })
})

test('who has drawn along does so no more once the slides are closed', () => {
  const lesson = newClassStatus()
  lesson.members['u-1'] = { is_in_ppt_mode: true, is_ppt_helpers: true }
  keepStatus(lesson, 'u-1', events.MODE_PPT_ILLUSTRATE, { status: false })
  expect(lesson.members['u-1']).toEqual({ is_in_ppt_mode: false, is_ppt_helpers: false })
})
