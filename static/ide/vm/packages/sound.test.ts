/*
 * Plays scripts on a sprite whose sound bank and audio engine are mocks, and checks what they were
 * asked to do. `soundingCat` starts the scripts and lets 100 ms pass before a test looks at the
 * calls.
 */
import { expect, test, vi } from 'vitest'
import type { SoundBank } from '../sound'
import { addScript, preparePage } from '../test-kit/run'
import type { Block } from '../test-kit/script'
import { smallProject } from '../test-kit/stage-and-sprite'

preparePage()

/** The sprite "cat" with three sounds, in a page where nothing is heard. */
function soundingCat(...scripts: Block[][]) {
  const project = smallProject()
  const { runtime, cat } = project
  // The third sound is called "3" and is also number 3. The ids are `s1` to `s3`.
  cat.sprite.sounds = ['喵', '汪', '3'].map((name, index) => ({ name, soundId: `s${index + 1}` }))
  const bank = {
    playSound: vi.fn<SoundBank['playSound']>(async () => {}),
    stopAllSounds: vi.fn<SoundBank['stopAllSounds']>(),
  }
  cat.sprite.soundBank = bank as Partial<SoundBank> as SoundBank
  const adjust = vi.fn()
  runtime.audioEngine = { adjust } as never
  for (const script of scripts)
    addScript(cat, [['event_whenflagclicked'], ...script], `script${scripts.indexOf(script)}`)
  project.vm.greenFlag()
  // Forgets what the green flag itself stopped, before the scripts take their first steps, so that
  // only their calls are counted.
  bank.stopAllSounds.mockClear()
  vi.advanceTimersByTime(100)
  return { ...project, bank, adjust }
}

test('a sound is found by its name, or else by its number', async () => {
  // "汪" and 3 match names. 1 is the first sound, 5 goes round to the second, and 0 goes back to
  // the last. The unknown name plays nothing, hence five calls for six blocks.
  const menus = ['汪', 3, 1, 5, 0, '没有']
  const { bank, cat } = soundingCat(menus.map(menu => ['sound_playuntildone', { SOUND_MENU: menu }]))
  // The async version also lets promises settle between timers, and each of these blocks returns
  // one.
  await vi.advanceTimersByTimeAsync(300)
  expect(bank.playSound.mock.calls.map(([, soundId]) => soundId)).toEqual(['s2', 's3', 's1', 's2', 's3'])
  expect(bank.playSound).toHaveBeenCalledWith(cat, 's2', 'script0')
})

test('a loop that starts a sound starts it once a step', () => {
  const { bank } = soundingCat([['control_forever', { SUBSTACK: [['sound_play', { SOUND_MENU: 1 }]] }]])
  expect(bank.playSound.mock.calls.length).toBeLessThan(6)
})

test('a program ends the sounds of its sprite, or of everybody', () => {
  const { cat, bank } = soundingCat([['sound_stopallsounds4target'], ['sound_stopallsounds']])
  // With a target the bank silences that one, without an argument everybody.
  expect(bank.stopAllSounds.mock.calls).toEqual([[cat], []])
})

test('who is stopped is silent, but a clone that deletes itself lets its sounds ring out', () => {
  const { runtime, cat, bank } = soundingCat([['control_wait', { DURATION: 9 }]])
  const clone = cat.makeClone()!
  runtime.targets.push(clone)
  // The clone gets a running script of its own, so that its removal has something to end.
  runtime._pushThread('script0', clone)
  runtime.disposeTarget(clone)
  expect(bank.stopAllSounds).not.toHaveBeenCalled()
  runtime.stopForTarget(cat)
  expect(bank.stopAllSounds.mock.calls).toEqual([[cat, 'script0']])
})

test('clones take over volume and effects; a stop undoes them, and the engine hears of it', () => {
  const { vm, cat, adjust } = soundingCat([
    ['sound_setvolumeto', { VOLUME: 0 }],
    ['control_wait', { DURATION: 9 }],
  ])
  // Volume 0 must reach the clone as 0, and not be mistaken for a missing value.
  expect([cat.volume, cat.makeClone()!.volume]).toEqual([0, 0])
  adjust.mockClear()
  vm.stopAll()
  expect(cat.volume).toBe(100)
  expect(adjust).toHaveBeenCalledWith(cat)
})
