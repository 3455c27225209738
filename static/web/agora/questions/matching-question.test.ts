// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { openClassPage } from '../class-owners'
import MatchingQuestion from './MatchingQuestion.vue'

test('a picture that was touched once too often begins no line after a wrong answer', async () => {
  // jsdom has no pointer capture, so the elements get an empty method for it.
  HTMLElement.prototype.releasePointerCapture = () => {}
  const { questions } = openClassPage()
  // The spy keeps the answer away from chat and stars, and records what each submission contains.
  const answer = vi.spyOn(questions, 'answer').mockResolvedValue()
  const matching = ['a', 'b'].map(name => ({ main: { pic_url: name }, sub: { pic_url: name } }))
  questions.ask({ id: 7, type: 'LIANXIAN', answer: { matching } })
  // The columns lie crosswise: straight lines are wrong.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(0.9)
  const root = document.createElement('div')
  const app = createApp(MatchingQuestion)
  app.mount(root)
  // Column 0 is the left one. The lists are looked up anew at each touch, and the tick lets Vue
  // draw the result before the next one.
  const touch = async (column: number, place: number) => {
    const picture = root.querySelectorAll('ul')[column]!.children[place]!
    for (const type of ['pointerdown', 'pointerup'])
      picture.dispatchEvent(new MouseEvent(type, { bubbles: true }))
    await nextTick()
  }
  const submit = () => root.querySelector<HTMLElement>('footer button')!.click()
  const lines = () => answer.mock.calls.map(([{ answers }]) => answers)

  for (const [left, right] of [
    [0, 0],
    [1, 1],
  ] as const) {
    await touch(0, left)
    await touch(1, right)
  }
  // This touch leaves a right end waiting. Were it still there after the submission, touching left
  // place 1 would join it to right place 0 and swap both lines; the second answer would then
  // differ from the first.
  await touch(1, 0)
  submit()
  await touch(0, 1)
  await touch(1, 1)
  submit()
  const [first, second] = lines()
  expect(second).toEqual(first)
  app.unmount()
})
