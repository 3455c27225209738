import { noSoundEffects, type SoundingTarget } from './sound'
import type { VirtualMachine } from './virtual-machine'

/** Who hears a sound in its tab: volume and effects that programs have left behind are not for it. */
const listener: SoundingTarget = { volume: 100, soundEffects: noSoundEffects }

/** Plays a sound of the edited sprite as it is. Answers what stops it. */
export async function playSound(vm: VirtualMachine, soundId: string) {
  const { editingTarget: target } = vm
  const bank = target?.sprite.soundBank
  if (!bank || !target.getSounds().some(sound => sound.soundId === soundId)) return null
  void bank.playSound(listener, soundId)
  return { bank, id: soundId, target: listener }
}
