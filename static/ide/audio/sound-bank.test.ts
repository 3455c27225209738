import { expect, test } from 'vitest'
import type { AudioEngine } from './audio-engine'
import type { Playing } from './playing'
import { SoundBank } from './sound-bank'
import type { SoundPlayer } from './sound-player'

/** A bank with the sounds "a" and "b", which play until they are stopped. */
function silentBank() {
  const play = (): Playing => {
    let stop = () => {}
    const ended = new Promise<void>(resolve => {
      stop = resolve
    })
    return { ended, stop }
  }
  const bank = new SoundBank({ output: {}, outputOf: () => ({ play }) } as unknown as AudioEngine)
  for (const id of ['a', 'b']) bank.addSoundPlayer({ id, source: () => ({}) } as unknown as SoundPlayer)
  const over: string[] = []
  const start = (name: string, target: object, soundId: string, script?: string) =>
    void bank.playSound(target as never, soundId, script).then(() => over.push(name))
  /** The names of the sounds that have ended since the last question. */
  const ended = async () => {
    // A timer's turn comes after the waiting promise callbacks, so whatever was stopped before has
    // put its name into `over` by now.
    await new Promise(done => setTimeout(done))
    return over.splice(0).sort()
  }
  return { bank, start, ended }
}

test('sounds are ended by target, sound and script, and one that begins anew ends its first turn', async () => {
  const { bank, start, ended } = silentBank()
  const cat = { volume: 100, soundEffects: { pitch: 0, pan: 0 } }
  // Equal in content but another object: the bank tells targets apart by identity, so "clone a"
  // outlives what is done to the cat.
  const clone = { ...cat }
  start('cat a', cat, 'a', 'one')
  start('clone a', clone, 'a', 'one')
  start('cat b', cat, 'b', 'two')
  start('nothing', cat, 'deleted')
  expect(await ended()).toEqual(['nothing'])
  start('cat a again', cat, 'a', 'two')
  expect(await ended()).toEqual(['cat a'])
  bank.stop(cat, 'b')
  expect(await ended()).toEqual(['cat b'])
  bank.stopAllSounds(cat, 'one')
  // Script "one" has no sound of the cat left: "cat a" ended when "two" began it anew.
  expect(await ended()).toEqual([])
  bank.stopAllSounds(cat, 'two')
  expect(await ended()).toEqual(['cat a again'])
  bank.stopAllSounds()
  expect(await ended()).toEqual(['clone a'])
})
