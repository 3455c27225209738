// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Voices } from './voices'

/** What sounds just now: the page's own player, and the one of the notes. */
const sounding = new Set<HTMLMediaElement>()
let voices: Voices
const note = new Blob()

beforeEach(() => {
  // A fixed address lets the tests recognise a note by its source, whichever blob was given.
  vi.stubGlobal('URL', { createObjectURL: () => 'blob:note', revokeObjectURL() {} })
  // The two mocks keep the set in step with play and pause. Nothing ends by itself here: a test
  // has to call finish or let time pass.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    sounding.add(this)
  })
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    sounding.delete(this)
  })
  voices = new Voices()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
  sounding.clear()
})

const sources = () => [...sounding].map(({ src }) => src.replace(/.*\//, ''))
/**
 * A sound that runs out is never paused, so the player is taken out of the set by hand before its
 * handler runs.
 */
function finish() {
  for (const player of sounding) {
    sounding.delete(player)
    player.onended?.(new Event('ended'))
  }
}

test('one voice at a time: a note waits for an announcement, and ends for one', async () => {
  void voices.announce('task.mp3')
  voices.pressNote(1, note)
  voices.pressNote(2, note)
  expect([sources(), voices.note]).toEqual([['task.mp3'], 2])
  finish()
  // The note starts only after the promises inside announce have settled, hence the wait.
  await vi.waitFor(() => expect(sources()).toEqual(['blob:note']))
  void voices.announce('task.mp3')
  expect([sources(), voices.note]).toEqual([['task.mp3'], undefined])
  voices.endAnnouncement()
  expect([sources(), voices.areHeard]).toEqual([[], false])

  voices.pressNote(1, note)
  // The second press on the same line ends the note, and the third starts it again.
  voices.pressNote(1, note)
  expect([sources(), voices.areHeard]).toEqual([[], false])
  voices.pressNote(1, note)
  finish()
  expect(voices.areHeard).toBe(false)
})

test('an announcement that never comes holds nobody up', async () => {
  vi.useFakeTimers()
  void voices.announce('lost.mp3')
  // Nobody calls finish, so only the limit of 6000 ms in Voices can end the announcement; 10 000
  // is well past it.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([sources(), voices.areHeard]).toEqual([[], false])
})
