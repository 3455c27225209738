/*
 * Sends strokes through answerSlides while TeacherSide changes the same lesson, and records what
 * the fake socket would tell the class.
 */
import { expect, test } from 'vitest'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { newClassStatus } from './class-status'
import { answerSlides } from './slides'
import { TeacherSide } from './teacher-side'

test('only those whom the teacher has asked draw along, and only for their own class', () => {
  const lesson = newClassStatus()
  const told: unknown[] = []
  const socket = {
    emit: () => true,
    to: (room: string) => ({ emit: (...stroke: unknown[]) => told.push([room, ...stroke]) }),
  }
  const draw = (info: string) =>
    answerSlides(lesson.slides, 'u-1', socket as never, events.HELPER_CANVAS_UPDATE, {
      ...{ id: 7, class_id: 8 },
      ...{ index: 0, info },
    })
  draw('unasked')
  expect([lesson.slides.helpers, told]).toEqual([{}, []])

  const teacher = new TeacherSide(lesson, () => {})
  teacher.helps('u-1', true)
  draw('first')
  // This clears the flag but leaves the helpers entry, so a late stroke is still taken.
  teacher.helps('u-1', false)
  draw('last')
  expect(lesson.slides.helpers).toEqual({ 'u-1': { 0: 'last' } })
  // Two strokes were passed on; id 7 wins, as class_id 8 is only its default.
  expect(told).toEqual(Array(2).fill(['class-7', events.HELPER_CANVAS_UPDATE, { id: 'u-1' }]))
})
