/*
 * Cuts a recording to its trim marks and wraps what is left as a WAV entry for the project's sound
 * list.
 */
import { encodeWav } from '#common/wav'
import type { Recording } from '#ide/audio/sound-recorder'
import { trimmed } from '#ide/audio/wave-levels'
import type { Addition } from '#ide/vm/save-project'

/** The trimmed recording as the project gets it. */
export function soundOf({ samples, sampleRate, trimStart, trimEnd }: Recording): Addition {
  // Both the sample count and the encoded data come from this one cut, so they agree.
  const kept = trimmed(samples, trimStart, trimEnd)
  return {
    list: 'sounds',
    item: { name: '录音1', format: '', dataFormat: 'wav', rate: sampleRate, sampleCount: kept.length },
    data: encodeWav(kept, sampleRate),
  }
}
