// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { openClassPage } from '../../class-owners'
import { teacherRecord } from '../../connection/lesson'
import RoundTable from './RoundTable.vue'

vi.mock('../../../shell/router', () => ({ WebRouter: {} }))

test('whoever takes over while the student sits at the round table is seen in a seat there', async () => {
  vi.useFakeTimers()
  const { connection, media, steering } = openClassPage()
  connection.teacher = teacherRecord({ id: 3, name: '小鹿老师' })
  steering.atTable = true
  /** Where the teacher's picture found its place. */
  const seats: (string | null | undefined)[] = []
  vi.spyOn(media.teacher, 'playPicture').mockImplementation(() => {
    const place = document.querySelector(`#round_${connection.teacher.id}`)
    seats.push(place?.closest('article')?.getAttribute('aria-label'))
  })
  const app = createApp(RoundTable)
  app.mount(document.body.appendChild(document.createElement('div')))
  await vi.advanceTimersByTimeAsync(1000)
  connection.teacher = teacherRecord({ id: 4, name: '小象老师' })
  await vi.advanceTimersByTimeAsync(1000)
  expect(seats).toEqual(['小鹿老师', '小象老师'])
  app.unmount()
  vi.useRealTimers()
})
