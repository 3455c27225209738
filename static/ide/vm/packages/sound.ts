/*
 * Plays and stops sounds and sets volume and effects for a target. Playing goes through `soundOf`,
 * which turns the menu's value into a sound id, and on to the sprite's sound bank. Volume and
 * effects live on the target and are changed together through `setSound`, so each operation passes
 * on the half that it leaves alone.
 */
import { type ArgumentsOf, type BlockPackage, monitoredBlocks, type Operations } from '../block-package'
import type { DrawableTarget } from '../drawable-target'
import type { BlockUtility } from '../engine/block-utility'
import { isWhiteSpace, toNumber, toText } from '../engine/values'
import { wrapIndex } from '../item-lists'
import { noSoundEffects, type SoundEffects } from '../sound'

type Played = ArgumentsOf<'sound_play'>

/** The sound of that name, or else that number, counted from 1 and going round. */
function soundOf(target: DrawableTarget, wanted: unknown): string | undefined {
  // Names are compared before numbers, so a sound called "3" is found by 3 wherever it stands in
  // the list.
  const name = toText(wanted)
  const sounds = target.getSounds()
  const named = sounds.find(sound => sound.name === name)
  if (named) return named.soundId
  // `Number` turns blank text into 0, which would go round to the last sound. As NaN it finds
  // none.
  const number = isWhiteSpace(name) ? Number.NaN : Number(name)
  // With three sounds, 5 becomes index 4 and goes round to 1, the second sound.
  return Number.isFinite(number) ? sounds[wrapIndex(number - 1, sounds.length)]?.soundId : undefined
}

/**
 * Passes on the bank's promise, or undefined when there is no such sound or no bank. The script's
 * top block goes along, so that the sounds of one script can be stopped by themselves.
 */
function play({ SOUND_MENU }: Played, { target, thread }: BlockUtility): Promise<void> | undefined {
  const soundId = soundOf(target, SOUND_MENU)
  return soundId ? target.sprite.soundBank?.playSound(target, soundId, thread.topBlock) : undefined
}

const effectLimits: Record<string, [name: keyof SoundEffects, limit: number]> = {
  PITCH: ['pitch', 360],
  PAN: ['pan', 100],
}

/**
 * `valueFrom` gets the present value, which lets setting and changing share the limits. An effect
 * without an entry in `effectLimits` changes nothing.
 */
function setEffect(target: DrawableTarget, effect: unknown, valueFrom: (present: number) => number): void {
  const [name, limit] = effectLimits[toText(effect).toUpperCase()] ?? []
  if (!name || !limit) return
  const { volume, soundEffects } = target
  // The result is held between -limit and limit: pitch 350 changed by 20 would be 370 and becomes
  // 360.
  const value = Math.max(-limit, Math.min(limit, valueFrom(soundEffects[name])))
  target.setSound(volume, { ...soundEffects, [name]: value })
}

export class SoundBlocks implements BlockPackage {
  getPrimitives() {
    return {
      // Drops the promise, so the script does not wait for the sound's end, whereas
      // `sound_playuntildone` returns it.
      sound_play(args, util) {
        void play(args, util)
        // A loop around it pauses as after a move, and does not start thousands of sounds in a step.
        util.runtime.requestRedraw()
      },
      sound_playuntildone: play,
      sound_stopallsounds(_, { runtime }) {
        for (const { sprite } of runtime.targets) sprite.soundBank?.stopAllSounds()
      },
      sound_stopallsounds4target(_, { target }) {
        target.sprite.soundBank?.stopAllSounds(target)
      },
      sound_seteffectto({ EFFECT, VALUE }, { target }) {
        setEffect(target, EFFECT, () => toNumber(VALUE))
      },
      sound_changeeffectby({ EFFECT, VALUE }, { target }) {
        setEffect(target, EFFECT, present => present + toNumber(VALUE))
      },
      // Only the effects go back to their defaults; the volume stays.
      sound_cleareffects: (_, { target }) => target.setSound(target.volume, noSoundEffects),
      sound_setvolumeto({ VOLUME }, { target }) {
        target.setSound(toNumber(VOLUME), target.soundEffects)
      },
      sound_changevolumeby({ VOLUME }, { target }) {
        target.setSound(target.volume + toNumber(VOLUME), target.soundEffects)
      },
      sound_volume: (_, { target }) => target.volume,
    } satisfies Operations
  }

  getMonitored() {
    return monitoredBlocks('sounds')
  }
}
