import { AudioEngine } from '#ide/audio/audio-engine'
import { LoudnessMeter, microphoneLoudness, tabletLoudness } from '#ide/audio/loudness'
import { resampler } from '#ide/audio/resampler'
import { sharedAudioContext } from '#ide/audio/shared-audio-context'
import { idePage, tabletBridge } from '../page'

/** The page's one audio engine; none where the browser has no sound. */
export function startAudio(): AudioEngine | undefined {
  const context = sharedAudioContext()
  if (!context) return
  idePage.resampler = resampler
  const tablet = tabletBridge()
  const source = tablet?.emitter
    ? tabletLoudness(tablet)
    : microphoneLoudness(context, message => idePage.customAlert?.(message))
  return new AudioEngine(context, new LoudnessMeter(source))
}
