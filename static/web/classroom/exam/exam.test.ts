// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { Connection } from '../connection/connection'
import { Exam } from './exam'

vi.mock('./exam-paper', () => ({
  keptPaper: { read: async () => undefined, write: async () => {} },
  loadQuestions: async () => [],
}))

test('a paper that is sent again keeps its answers until they are handed in', async () => {
  setActivePinia(createPinia())
  vi.spyOn($Ajax, 'PostExamination').mockResolvedValue(undefined as never)
  const connection = new Connection()
  const notice = vi.spyOn(connection.reports, 'notice')
  const exam = new Exam(connection)
  await exam.begin(3)
  exam.paper!.items = [{ sort_num: 1 } as never]
  for (const number of [4, 4]) await exam.begin(number)
  expect(exam.paper).toMatchObject({ sequenceNumber: 4, items: [{ sort_num: 1 }] })
  expect(notice).toHaveBeenCalledTimes(2)

  await exam.handIn()
  await exam.begin(4)
  expect(exam.paper?.finished).not.toBeNull()
  await exam.begin(5)
  expect(exam.paper).toMatchObject({ items: [], finished: null })
})
