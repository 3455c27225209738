// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { TrackPlayback } from './track-playback'

test('a muted voice stays so when it plays again, also where a page cannot set the volume', () => {
  // With no tracks in the stubbed stream, every `play` takes its track for a new one and sets the
  // source again.
  vi.stubGlobal(
    'MediaStream',
    class {
      getTracks = () => []
    },
  )
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const voice = new TrackPlayback('audio')
  const isMuted = (volume?: number) => {
    if (volume === undefined) voice.play({} as MediaStreamTrack)
    else voice.setVolume(volume)
    return document.querySelector('audio')!.muted
  }
  // The third step stays muted because `play` can set `muted` but not clear it.
  expect([isMuted(), isMuted(0), isMuted(), isMuted(100)]).toEqual([false, true, true, false])
})
