import { encodeWav, roundToWav } from '#common/wav'
import { AudioBufferPlayer } from '#ide/audio/audio-buffer-player'
import { trimmed } from '#ide/audio/wave-levels'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import type { SoundRecord } from '#ide/vm/sound'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { AUDIO_MAX_DURATION } from '../assets/size-limits'

/** Told for a sound that cannot be played. */
export const damagedSound = '音频文件异常，请更换音频文件'

/** Whose sound it is, and at which place. By now the student may have sorted or deleted it, or edit another sprite. */
export function findSound({ runtime }: VirtualMachine, sound: SoundRecord) {
  for (const target of runtime.targets) {
    const index = target.getSounds().indexOf(sound)
    if (index >= 0) return { target, index }
  }
}

/**
 * Puts other samples in a sound's place, for programs and for the project: what is heard now is what the opened work
 * will play. Answers whether the sound is still there.
 */
export function replaceSamples(vm: VirtualMachine, sound: SoundRecord, buffer: AudioBuffer): boolean {
  const place = findSound(vm, sound)
  if (!place) return false
  const samples = buffer.getChannelData(0)
  roundToWav(samples)
  const file = encodeWav(samples, buffer.sampleRate)
  vm.updateSoundBuffer(place.index, buffer, file, place.target)
  return true
}

/** Adds a sound to a target, and keeps no more of it than a sound may last. */
export async function addSound(
  vm: VirtualMachine,
  sound: SoundRecord,
  target?: DrawableTarget,
): Promise<void> {
  await vm.addSound(sound, target)
  const place = findSound(vm, sound)
  const buffer = place && vm.getSoundBuffer(place.index, place.target)
  if (!buffer || buffer.duration <= AUDIO_MAX_DURATION) return
  const kept = trimmed(buffer.getChannelData(0), 0, AUDIO_MAX_DURATION / buffer.duration)
  const cut = new AudioBufferPlayer(kept, buffer.sampleRate)
  if (cut.buffer) replaceSamples(vm, sound, cut.buffer)
}
