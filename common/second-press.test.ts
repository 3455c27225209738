// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { guardSecondPress } from './second-press'

test('a second press neither undoes the first nor goes astray', () => {
  // The listeners stay on the window after this test, so the two below rely on this call as well.
  guardSecondPress()
  document.body.innerHTML =
    '<button>下一页</button><button data-toggles>运行</button><a href="#/">上课</a><p>文字</p><label data-toggles>同意</label>'
  const pressed: string[] = []
  // The guard catches clicks on the window in the capture phase, ahead of this handler, so what it
  // stops is missing from the list.
  document.body.onclick = ({ target }) => pressed.push((target as Element).textContent!)
  const press = (name: string, detail: number) => {
    const element = [...document.body.children].find(({ textContent }) => textContent === name)!
    element.dispatchEvent(new MouseEvent('click', { detail, bubbles: true, cancelable: true }))
  }
  press('下一页', 1)
  press('下一页', 2)
  // Counted as a second press, but the first was on another button, so it is dropped.
  press('上课', 2)
  press('运行', 1)
  press('运行', 2)
  // Beside a dialog that the first has opened, it would close that.
  press('文字', 2)
  press('文字', 1)
  press('文字', 2)
  press('同意', 1)
  press('同意', 2)
  // By a key, or by a program.
  press('运行', 0)
  expect(pressed).toEqual(['下一页', '下一页', '运行', '文字', '文字', '同意', '运行'])
})

test('what lies under a dialog does not take the second press on the button that closed it', () => {
  document.body.innerHTML = '<b role="menuitem">删除</b><i>积木</i>'
  const [button, block] = document.body.children
  const taken: Element[] = []
  document.body.addEventListener('pointerdown', ({ target }) => taken.push(target as Element))
  const press = (element: Element, screenX: number) =>
    element.dispatchEvent(new MouseEvent('pointerdown', { screenX, bubbles: true }))
  press(button!, 20)
  // One pixel away and at once after, this is taken for the button's second press and is not
  // remembered. At 90 the distance is 70, past the limit of 5.
  press(block!, 21)
  press(block!, 90)
  press(block!, 90)
  expect(taken).toEqual([button, block, block])
})

test('a second press marks a text only where one is', () => {
  document.body.innerHTML = '<div><p>文字</p><input><i></i></div>'
  const marks = (place: Element) => {
    for (const detail of [1, 2]) {
      const press = new MouseEvent('mousedown', { detail, bubbles: true, cancelable: true })
      // False means that the guard has prevented the default, which would mark a text.
      if (!place.dispatchEvent(press)) return false
    }
    return true
  }
  expect([...document.querySelectorAll('body *')].map(marks)).toEqual([false, true, true, false])
})
