// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { openClassPage } from '../class-owners'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

test('the form is back on each page of the class until it is handed in, and the teacher hears of it once', async () => {
  setActivePinia(createPinia())
  const items = [{ id: 1, seq_num: 1, title: '老师讲得怎么样？' }]
  vi.spyOn($Ajax, 'GetFeedback').mockResolvedValue({ data: { items } } as never)
  vi.spyOn($Ajax, 'PostFeedback').mockResolvedValue(undefined as never)
  // Each page gets its own spy, so the calls counted are those of that page alone. What carries
  // over is the sequence number in classKeys.
  const openPage = async () => {
    const { connection, feedback } = openClassPage('scratch')
    const notice = vi.spyOn(connection.reports, 'notice').mockResolvedValue()
    await feedback.restore()
    return { feedback, notice }
  }
  const first = await openPage()
  expect(first.feedback.form).toBeNull()
  await first.feedback.ask(80)
  expect(first.notice).toHaveBeenCalledOnce()
  const next = await openPage()
  // The same message can come again.
  await next.feedback.ask(80)
  // restore() has fetched the form for 80 without telling the teacher. The second ask(80) then
  // stops, as 80 is not above the number already answered.
  expect([next.feedback.form?.items.length, next.notice.mock.calls.length]).toEqual([1, 0])
  await next.feedback.handIn()
  // Handing in forgets the kept number, so this page has nothing to ask for again.
  expect((await openPage()).feedback.form).toBeNull()
})
