import { callAutoSaveHook } from './auto-save-hook'
import type { DrawableTarget } from './drawable-target'
import { serializeEmptySound } from './file/writer'
import { reportOn } from './report-on'
import { loadSound, type SoundRecord } from './sound'
import { emitTargetsUpdate } from './tell-screens'
import type { VirtualMachine } from './virtual-machine'

type SoundOwner = DrawableTarget | null | undefined

/**
 * Loads a sound and adds it to the target, unless that has gone meanwhile. Only then is it told: another one may have
 * come first.
 * @param original the sound that it is a copy of, to lie behind it
 */
async function loadAndAdd(
  vm: VirtualMachine,
  target: SoundOwner,
  sound: SoundRecord,
  original?: SoundRecord,
): Promise<void> {
  if (!target) return
  await loadSound(sound, vm.runtime, target.sprite)
  if (!vm.runtime.targets.includes(target)) return
  const soundIndex = original ? target.getSounds().indexOf(original) : -1
  if (soundIndex < 0) reportSound(vm, target, sound)
  else reportOn(vm, target, () => vm.reportChange('duplicateSound', { targetId: target.id, soundIndex }))
  target.addSound(sound, soundIndex < 0 ? undefined : soundIndex + 1)
  emitTargetsUpdate(vm)
  callAutoSaveHook(vm)
}

/** Whoever mirrors this page gets no recordings, but as many sounds. */
function reportSound(vm: VirtualMachine, target: DrawableTarget, sound: SoundRecord): void {
  reportOn(vm, target, () => vm.reportChange('addSound', serializeEmptySound(sound)))
}

export async function addSound(
  vm: VirtualMachine,
  sound: SoundRecord,
  target: SoundOwner = vm.editingTarget,
): Promise<void> {
  await loadAndAdd(vm, target, sound)
}

export async function duplicateSound(vm: VirtualMachine, index: number): Promise<void> {
  const { editingTarget: target } = vm
  const sound = target?.getSounds()[index]
  if (sound) await loadAndAdd(vm, target, { ...sound }, sound)
}

export async function shareSoundToTarget(vm: VirtualMachine, index: number, targetId: string): Promise<void> {
  const sound = vm.editingTarget?.getSounds()[index]
  if (sound) await loadAndAdd(vm, vm.runtime.getTargetById(targetId), { ...sound })
}

export function renameSound(vm: VirtualMachine, index: number, name: string): void {
  vm.reportChange('renameSound', { soundIndex: index, soundName: name })
  vm.editingTarget?.renameSound(index, name)
  emitTargetsUpdate(vm)
  callAutoSaveHook(vm)
}

/** Answers the operation that brings the sound back, or nothing when there was none. */
export function deleteSound(vm: VirtualMachine, index: number): (() => void) | undefined {
  const { editingTarget: target } = vm
  vm.reportChange('deleteSound', { targetId: target?.id, soundIndex: index })
  const deleted = target?.deleteSound(index)
  callAutoSaveHook(vm)
  if (!target || !deleted) return undefined
  return () => {
    reportSound(vm, target, deleted)
    target.addSound(deleted)
    emitTargetsUpdate(vm)
  }
}

export function reorderSound(vm: VirtualMachine, targetId: string, index: number, newIndex: number): boolean {
  return vm.runtime.getTargetById(targetId)?.reorderSound(index, newIndex) ?? false
}

function playerOf({ runtime }: VirtualMachine, target: SoundOwner, index: number) {
  const soundId = target?.getSounds()[index]?.soundId
  return soundId && runtime.audioEngine ? target.sprite.soundBank?.getSoundPlayer(soundId) : undefined
}

export function getSoundBuffer(vm: VirtualMachine, index: number, target: SoundOwner): AudioBuffer | null {
  return playerOf(vm, target, index)?.buffer ?? null
}

/** @param bytes the sound as a WAV file; without it only what is heard changes */
export function updateSoundBuffer(
  vm: VirtualMachine,
  index: number,
  buffer: AudioBuffer,
  bytes: Uint8Array | ArrayBuffer | null | undefined,
  target: SoundOwner,
): void {
  const sound = target?.getSounds()[index]
  if (!sound) return
  const player = playerOf(vm, target, index)
  if (player) player.buffer = buffer
  if (bytes) {
    sound.format = ''
    sound.assetId = vm.runtime.storage?.cache('Sound', 'wav', bytes)
    sound.dataFormat = 'wav'
    sound.md5 = `${sound.assetId}.wav`
    sound.sampleCount = buffer.length
  }
  emitTargetsUpdate(vm)
}
