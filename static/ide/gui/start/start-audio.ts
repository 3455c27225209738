/*
 * Builds the audio engine on the shared audio context with a loudness meter, which listens to the
 * tablet's bridge if that has an emitter and to the browser's microphone otherwise.
 */
import { AudioEngine } from '#ide/audio/audio-engine'
import { LoudnessMeter, microphoneLoudness, tabletLoudness } from '#ide/audio/loudness'
import { resampler } from '#ide/audio/resampler'
import { sharedAudioContext } from '#ide/audio/shared-audio-context'
import { idePage, tabletBridge } from '../page'

/** The page's one audio engine. */
export function startAudio(): AudioEngine {
  idePage.resampler = resampler
  const tablet = tabletBridge()
  const source = tablet?.emitter
    ? tabletLoudness(tablet)
    : microphoneLoudness(sharedAudioContext, message => idePage.customAlert?.(message))
  return new AudioEngine(sharedAudioContext, new LoudnessMeter(source))
}
