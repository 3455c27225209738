// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import type { CoursewareConfig } from '#common/courseware'
import { Emitter } from '#common/emitter'
import { $Ajax } from '../../core/api/ajax'
import { createCoursewareManager } from './courseware-manager'

/** The main process: downloads end when the test says so, and at once when they are cancelled. */
const host = new Emitter<{ downstate: [string, string] }>()
/**
 * Every address the manager has asked for, in order and with repeats, so a file fetched twice
 * shows up twice.
 */
const asked: string[] = []
const removed = vi.fn(async () => {})
/**
 * The address of the download under way; undefined between two downloads.
 */
let running: string | undefined

/**
 * Ends the download under way with the given state. The address is sent along because the manager
 * ignores events for other addresses, and running is cleared before the event, so that a download
 * begun in answer to it is not wiped out.
 */
function end(state: string) {
  const address = running!
  running = undefined
  host.emit('downstate', state, address)
}

beforeEach(() => {
  asked.length = 0
  running = undefined
  removed.mockClear()
  vi.stubGlobal('tavomiDesktop', {
    capabilities: { courseware: { folder: async (id: number) => `/${id}`, remove: removed } },
    on: (channel: 'downstate', listener: () => void) => host.on(channel, listener),
    // A cancellation ends the file in a later task, not within the call, so the manager is still
    // busy when pause or deleteCourse returns. With nothing running, no event comes at all.
    send(channel: string, address: string) {
      if (channel === 'mainWindow_download') asked.push((running = address))
      else if (running) setTimeout(end, 0, 'cancelled')
    },
  })
  vi.spyOn($Ajax, 'GetCourseInfo').mockImplementation(async given => {
    const { id } = given as { id: number }
    const samples = ['a', 'b', 'c'].map(name => ({ project_url: `http://h/${id}${name}.sb3` }))
    return { course: { samples } }
  })
})

/**
 * Returns once the run has begun, not when it has ended; the test then drives each file through
 * isAsked, end and finish.
 */
async function start(...courses: number[]) {
  const config: CoursewareConfig = reactive({ queue: [], complete: [], errors: [] })
  const manager = createCoursewareManager(config, () => {})
  for (const id of courses) manager.addCourse(id)
  await manager.startUp()
  // Waits until the given number of downloads has been asked for and the last of them is still
  // under way, so that end has something to end.
  const isAsked = (count: number) =>
    vi.waitFor(() => expect([asked.length, !running]).toEqual([count, false]))
  // Lets each file succeed until the run is over. The timeout gives the manager's promises time to
  // ask for the next file before running is looked at again.
  const finish = async () => {
    while (manager.state.downloading) {
      if (running) end('completed')
      await new Promise(done => setTimeout(done, 0))
    }
  }
  return { config, manager, isAsked, finish }
}

test('after a pause the interrupted file comes last, and a failed one can be fetched alone', async () => {
  const { config, manager, isAsked, finish } = await start(1)
  await isAsked(1)
  end('completed')
  await isAsked(2)
  manager.pause()
  await vi.waitFor(() => expect(manager.state.downloading).toBe(false))
  // The file under way counts as failed, while 1c is still in the queue. The course itself stays
  // in config.queue because the run was interrupted.
  expect(config.queue[0]).toMatchObject({ success: ['1a.sb3'], errors: [{ url: 'http://h/1b.sb3' }] })
  await manager.startUp()
  // Failed files are put behind what is left, so the third request is 1c and the fourth is 1b
  // again.
  await isAsked(3)
  end('interrupted')
  await isAsked(4)
  await finish()
  expect(config.complete[0]).toMatchObject({ success: ['1a.sb3', '1b.sb3'] })
  // The course is complete but has 1c among its errors, so it goes back to the queue with its
  // entry, and only 1c is fetched.
  manager.addCourse(1)
  await manager.startUp()
  await isAsked(5)
  await finish()
  expect(asked.map(address => address.slice(9, 11))).toEqual(['1a', '1b', '1c', '1b', '1c'])
  // Without errors a complete course is left as it is, and nothing is queued.
  manager.addCourse(1)
  expect(config).toMatchObject({ queue: [], errors: [], complete: [{ errors: [] }] })
})

test('a course that is dropped and added again loses its folder first, and leaves the others alone', async () => {
  const { config, manager, isAsked, finish } = await start(1, 2)
  await isAsked(1)
  manager.deleteCourse(1)
  // The first call has already cleared currentCourse, so this one takes the other way and queues
  // the removal of the folder at once.
  manager.deleteCourse(1)
  manager.addCourse(1)
  await manager.startUp()
  // The new entry of course 1 goes to the end, behind course 2. The run that is still active goes
  // on with it, as dropping a course does not take back the wish to download.
  expect(config.queue.map(({ id }) => id)).toEqual([2, 1])
  await isAsked(2)
  await finish()
  expect(config.complete.map(({ id, success }) => [id, success.length])).toEqual([
    [2, 3],
    [1, 3],
  ])
  expect(asked[1]).toContain('2a')
})

test('who pauses while an address is asked for gets no download', async () => {
  // Does nothing until GetVideoUrl is called; from then on it settles that call's promise.
  let answer = (_reply: { video_url: string }) => {}
  vi.spyOn($Ajax, 'GetVideoUrl').mockImplementation(() => new Promise(done => (answer = done)))
  vi.spyOn($Ajax, 'GetCourseInfo').mockResolvedValue({ course: { videos: [{ id: 5 }] } })
  const { config, manager } = await start(1)
  await vi.waitFor(() => expect($Ajax.GetVideoUrl).toHaveBeenCalled())
  manager.pause()
  answer({ video_url: 'http://h/v.mp4' })
  await vi.waitFor(() => expect(manager.state.downloading).toBe(false))
  // The address arrives after the pause, so it is thrown away before the host hears of it, and the
  // video is kept among the errors for the next run.
  expect([asked, config.queue[0]!.errors]).toEqual([[], [{ type: 'video', id: 5 }]])
})

test('a course of a brother or sister is neither offered nor fetched', async () => {
  const entry = (id: number) => ({ id, queue: [], errors: [], success: [] })
  const config: CoursewareConfig = reactive({ queue: [entry(1), entry(2)], complete: [], errors: [] })
  const manager = createCoursewareManager(
    config,
    () => {},
    id => id === 2,
  )
  expect(manager.isUnfinished()).toBe(true)
  await manager.startUp()
  // Each failed look ends one file and tries again, so the retries themselves carry the run to its
  // end.
  await vi.waitFor(() => {
    if (running) end('completed')
    expect(manager.state.downloading).toBe(false)
  })
  expect([config.queue, config.complete].map(list => list.map(({ id }) => id))).toEqual([[1], [2]])
  // Course 1 is still queued, but isOwn refuses it, so there is nothing to offer.
  expect(manager.isUnfinished()).toBe(false)
})
