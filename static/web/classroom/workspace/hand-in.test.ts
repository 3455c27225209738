// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SaveOptions } from '#ide/gui/works/save-options'
import type { Connection } from '../connection/connection'
import { handIn, tellOfHandedIn } from './hand-in'
import type { Work } from './work'

// The pauses between tries add up to 15 seconds, which pass here only as far as a test moves the
// clock.
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => void vi.useRealTimers())

const project = { id: 1, scratch_url: 'a.sb3', projects_url: 'a.robot', cover_url: 'a.png' }

/** Hands in a work, with this much of its file sent at each moment; answers what the teacher is told. */
async function submit({
  classType = 'scratch',
  sent = [0.5],
  saves = true,
  deafness = 0,
  task = '走路',
  wait = 60_000,
} = {}) {
  setActivePinia(createPinia())
  const reports: object[] = []
  const messages: object[] = []
  // It notes the message before it fails, so messages counts tries and not successes: with a
  // deafness of 2 the third try is the first to get through.
  const send = async (message: object) => {
    messages.push(message)
    if (deafness-- > 0) throw new Error('timeout')
  }
  // The customMessageCtrl has to be there, though empty: without it pointTeacherTo returns before
  // its first try.
  const work = {
    above: {
      chat: { isOpen: false },
      connection: { reports: { send, customMessageCtrl: {} } },
      questions: {
        timer: { sample: { id: 5, name: task } },
        courseWork: { followUpload: () => async (fields: object) => reports.push(fields) },
      },
    },
    workspace: { classType },
    mainScratchParams: { name: '小猫' },
    uploadProgress: 0 as number | undefined,
    // Told by mistake, the 0.8 of stage 3 would show up as an 80 in every list below, since 80 is
    // a multiple of 4.
    async save({ onUploadProgress }: SaveOptions) {
      // Of the cover only the project's file counts.
      onUploadProgress!(3, 0.8)
      for (const fraction of sent) onUploadProgress!(4, fraction)
      if (!saves) throw new Error('away')
      return { project }
    },
  }
  const failed = await handIn(work as unknown as Work).then(
    () => false,
    () => true,
  )
  await vi.advanceTimersByTimeAsync(wait)
  expect(work.uploadProgress).toBeUndefined()
  // The first report, with progress 0 and the submit time, is left out. Of the others the last
  // field counts: the progress while uploading, otherwise the status.
  const told = reports.slice(1).map(report => Object.values(report).at(-1))
  return { failed, told, messages }
}

// Progress is rounded up and told only at multiples of 4: 3.2 and 3.9 both become 4 and are told
// twice, while 28.1 becomes 29 and is not. In floating point 100 * 0.28 is slightly more than 28,
// and would become 29 too if the dust stayed.
test.each([
  [
    [0.032, 0.039, 0.075],
    [4, 4, 8, 'success'],
  ],
  [
    [0, 0.28, 0.281, 0.56, 1],
    [0, 28, 56, 100, 'success'],
  ],
])('of %j the teacher hears %j', async (sent, told) => {
  expect((await submit({ sent })).told).toEqual(told)
})

test('the message names the work, and is sent five times at most', async () => {
  expect((await submit()).messages).toMatchObject([
    { type: 'HOMEWORK', project_url: 'a.sb3', sampleName: '走路' },
  ])
  const robot = await submit({ classType: 'rovik', deafness: 2 })
  expect(robot.messages).toHaveLength(3)
  expect(robot.messages[2]).toMatchObject({ project_url: 'a.robot' })
  expect((await submit({ deafness: 9 })).messages).toHaveLength(5)
  expect(await submit({ saves: false })).toEqual({ failed: true, told: ['fail'], messages: [] })
})

test('the teacher is told again after a second, then after twice as long, until the same task is handed in anew', async () => {
  // Only the first try has been made; the clock stops one millisecond before the second.
  const first = await submit({ deafness: 9, wait: 999 })
  expect(first.messages).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(first.messages).toHaveLength(2)
  // Another task has its own entry among the newest messages, so the tries for the first one go on
  // beside it.
  await submit({ task: '跑步', wait: 1999 })
  expect(first.messages).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(first.messages).toHaveLength(3)
  // The same task replaces the newest message; the older loop finds that out after its pause and
  // ends without a fourth try.
  await submit()
  expect(first.messages).toHaveLength(3)
})

test('what the teacher has not heard of the next page tells once more, and no page after that', async () => {
  await submit({ deafness: 9, wait: 500 })
  // During this minute the remaining tries for the first work fail as well, so it stays stored;
  // the second work is acknowledged and its message removed.
  await submit({ task: '跑步' })
  const send = vi.fn(async () => {})
  const connection = { reports: { send, customMessageCtrl: undefined as unknown } }
  const openPage = async () => {
    tellOfHandedIn(connection as unknown as Connection)
    await vi.advanceTimersByTimeAsync(0)
  }
  await openPage()
  expect(send).not.toHaveBeenCalled()
  connection.reports.customMessageCtrl = {}
  // The first of these pages is acknowledged and clears the store, so the second finds nothing to
  // send.
  for (const _ of [1, 2]) await openPage()
  expect(send).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ sampleName: '走路' }))
})
