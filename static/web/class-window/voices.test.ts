// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Voices } from './voices'

/** What sounds just now: the page's own player, and the one of the notes. */
const sounding = new Set<HTMLMediaElement>()
let voices: Voices

beforeEach(() => {
  // Voices limits an announcement, and goes on after it, by timers; these now run only when a test
  // advances them.
  vi.useFakeTimers()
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
  vi.useRealTimers()
  sounding.clear()
})

/**
 * The browser turns src into a full address, so only what follows the last slash is compared.
 */
const sources = () => [...sounding].map(({ src }) => src.replace(/.*\//, '')).join()
/** What sounds comes to its end, and what follows it. */
async function finish() {
  // The copy keeps a player that starts from an onended handler from being ended in the same
  // round.
  for (const player of [...sounding]) {
    sounding.delete(player)
    player.onended?.(new Event('ended'))
  }
  // Lets promises settle and runs the timer without delay by which an announcement hands over to a
  // waiting note.
  await vi.advanceTimersByTimeAsync(0)
}

test('one voice at a time: a note waits for what is announced, and ends for it', async () => {
  // A question has a voice of its own.
  const asked = voices.announce('begin.mp3').then(() => void voices.announce('question.mp3'))
  voices.pressNote(1, 'first.mp3')
  voices.pressNote(2, 'second.mp3')
  expect([sources(), voices.note]).toEqual(['begin.mp3', 2])
  // The question is announced before that timer fires; the timer then finds another announcement
  // than its own and leaves note 2 waiting.
  await finish()
  await asked
  expect(sources()).toBe('question.mp3')
  await finish()
  expect(sources()).toBe('second.mp3')
  void voices.announce('begin.mp3')
  expect([sources(), voices.note]).toEqual(['begin.mp3', undefined])
  voices.endAnnouncement()
  expect([sources(), voices.areHeard]).toEqual(['', false])
})

test('a note ends when it is pressed again, and others may follow one that was heard', async () => {
  const next = vi.fn(() => voices.pressNote(2, 'second.mp3'))
  voices.pressNote(1, 'first.mp3', next)
  voices.pressNote(1, 'first.mp3', next)
  expect([sources(), voices.areHeard]).toEqual(['', false])
  // The second press has stopped the note without calling next, so one call is counted after this
  // third press.
  voices.pressNote(1, 'first.mp3', next)
  await finish()
  expect([sources(), next.mock.calls.length]).toEqual(['second.mp3', 1])
  await finish()
  expect(voices.areHeard).toBe(false)
})

test('a voice that never comes holds nobody up', async () => {
  void voices.announce('lost.mp3')
  // Goes past the limit of 8000 milliseconds, at which the announcement is cancelled.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([sources(), voices.areHeard]).toEqual(['', false])
  voices.pressNote(1, 'lost.mp3')
  for (const player of sounding) player.onerror!('')
  expect(voices.areHeard).toBe(false)
})
