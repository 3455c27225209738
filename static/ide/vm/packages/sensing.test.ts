/*
 * Runs small scripts against a stage and two sprites, and checks which questions the stage was
 * told to show and what the sprites then said. `twoAsk` sets up both scripts, starts them and lets
 * 100 ms pass, so each test begins with one question open and another waiting. The last test calls
 * the colour operation directly, without a script.
 */
import { expect, test, vi } from 'vitest'
import type { Operation } from '../block-package'
import type { BlockUtility } from '../engine/block-utility'
import { addScript, preparePage } from '../test-kit/run'
import type { Block } from '../test-kit/script'
import { addTarget, smallProject } from '../test-kit/stage-and-sprite'

preparePage()

/** "cat" asks and says the answer, and so does "dog". */
function twoAsk(second: Block = ['sensing_askandwait', { QUESTION: '你几岁？' }]) {
  const project = smallProject()
  const { vm, runtime, cat } = project
  const dog = addTarget(vm, 'dog', ['dog'])
  addScript(cat, [
    ['event_whenflagclicked'],
    ['sensing_askandwait', { QUESTION: '你叫什么？' }],
    ['looks_say', { MESSAGE: ['sensing_answer'] }],
  ])
  addScript(dog, [['event_whenflagclicked'], second, ['looks_say', { MESSAGE: ['sensing_answer'] }]])
  const shown: unknown[] = []
  // Listening begins before the green flag, or the first question would be missed. Typed and
  // spoken questions share one list, so their order can be checked.
  runtime.on('QUESTION', question => shown.push(question))
  runtime.on('SPEECH', isOpen => shown.push(isOpen))
  const said = () => [...project.renderer.texts.values()]
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  return { ...project, dog, shown, said }
}

test('questions come one at a time, and each script gets its own answer', () => {
  // The scripts of the last target start first.
  const { vm, runtime, shown, said } = twoAsk()
  expect(shown).toEqual(['你几岁？'])
  runtime.emit('ANSWER', ' 8 ')
  // Too early: the next question is not there yet.
  runtime.emit('ANSWER', 'again')
  expect(shown).toEqual(['你几岁？'])
  vi.advanceTimersByTime(100)
  expect([shown, said()]).toEqual([['你几岁？', '你叫什么？'], [' 8 ']])
  runtime.emit('ANSWER', '小明')
  vi.advanceTimersByTime(100)
  expect(said()).toEqual([' 8 ', '小明'])
  const answer = runtime.getOpcodeFunction('sensing_answer') as () => unknown
  expect(answer()).toBe('小明')
  vm.greenFlag()
  expect(answer()).toBe('')
})

test('a question goes with its script, and the next one comes; a stop takes all', () => {
  const { vm, runtime, dog, shown } = twoAsk(['sensing_speech2text'])
  expect(shown).toEqual([true])
  runtime.stopForTarget(dog)
  // `splice(0)` empties the list, so the next check sees new events only. The unanswered speech
  // input is closed with false before the cat's question opens.
  expect(shown.splice(0)).toEqual([true, false, '你叫什么？'])
  vm.stopAll()
  expect(shown).toEqual([null])
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  // The null is still the one from `stopAll`, as the list was not emptied after it.
  expect(shown.splice(0)).toEqual([null, true])
})

test("the sprite's colour comes first, then the one it touches; both are texts or numbers", () => {
  const { runtime, renderer, cat } = smallProject()
  const isTouching = vi.spyOn(renderer, 'isTouchingColor')
  const operation = runtime.getOpcodeFunction('sensing_coloristouchingcolor') as Operation
  operation({ COLOR: '#ff8000', COLOR2: 255 }, { target: cat } as BlockUtility)
  // 255 is read as 0x0000ff, so blue, and `COLOR2` arrives ahead of `COLOR`.
  expect(isTouching).toHaveBeenCalledWith(cat.drawableID, [0, 0, 255], [255, 128, 0])
})
