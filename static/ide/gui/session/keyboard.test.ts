// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { listenToKeyboard } from './keyboard'

// A press is dropped when its target is a field, but the release handler has no such check, so the
// keyup from the field is posted though nothing was held.
test('a key pressed in a text field does not reach the program, its release does', () => {
  const postIOData = vi.fn()
  const stop = listenToKeyboard({ postIOData } as unknown as VirtualMachine)
  document.body.innerHTML = '<input>'
  const press = (target: Element, type: string) => {
    // Cancelable, since `dispatchEvent` gives false only when such an event had its default
    // prevented.
    const event = new KeyboardEvent(type, { key: 'a', keyCode: 65, bubbles: true, cancelable: true })
    // A button that is pressed by Space acts by the release.
    expect(target.dispatchEvent(event)).toBe(true)
  }
  const field = document.querySelector('input')!

  press(field, 'keydown')
  expect(postIOData).not.toHaveBeenCalled()
  press(field, 'keyup')
  press(document.body, 'keydown')
  press(document.body, 'keyup')
  const up = ['keyboard', { keyCode: 65, key: 'a', isDown: false }]
  expect(postIOData.mock.calls).toEqual([up, ['keyboard', { keyCode: 65, key: 'a', isDown: true }], up])

  press(document.body, 'keydown')
  // Losing the window releases what is held and empties the map, so the second blur posts nothing:
  // the fourth call is the press, the fifth the one release.
  window.dispatchEvent(new Event('blur'))
  window.dispatchEvent(new Event('blur'))
  expect(postIOData.mock.calls.slice(4)).toEqual([up])

  stop()
  press(document.body, 'keydown')
  expect(postIOData).toHaveBeenCalledTimes(5)
})

// Shift and 1 give "!" with code 49. In the first row the keyup says "1", but the press held under
// 49 says "!", and that name is posted.
test.for([
  ['"1" goes up with the name it was pressed by', ['down Shift 16', 'down ! 49', 'up Shift 16', 'up 1 49']],
  ['"!" becomes "1" while it repeats', ['down Shift 16', 'down ! 49', 'up Shift 16', 'down 1 49', 'up 1 49']],
  ['Cmd goes up, and the system tells nothing of the others', ['down Meta 91', 'down z 90', 'up Meta 91']],
] as const)('%s', ([, events]) => {
  // Presses add a name and releases delete it, so a release under another name would leave a key
  // behind in the set.
  const down = new Set<string>()
  const postIOData = (_device: string, { key, isDown }: { key: string; isDown: boolean }) =>
    isDown ? down.add(key) : down.delete(key)
  const stop = listenToKeyboard({ postIOData } as unknown as VirtualMachine)
  for (const event of events) {
    const [type, key, keyCode] = event.split(' ')
    document.body.dispatchEvent(
      new KeyboardEvent(`key${type}`, { key, keyCode: Number(keyCode), bubbles: true }),
    )
  }
  expect([...down]).toEqual([])
  stop()
})

test('after a click on a button or a block the keys still reach the program', () => {
  const postIOData = vi.fn()
  const stop = listenToKeyboard({ postIOData } as unknown as VirtualMachine)
  document.body.innerHTML = '<button></button><svg><g tabindex="-1"></g></svg>'
  const button = document.querySelector('button')!
  const press = () =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }))

  button.focus()
  press()
  expect(postIOData).not.toHaveBeenCalled()
  // A detail of 1 marks a mouse click: the button loses the focus, and the next press lands on the
  // body.
  button.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }))
  press()
  // The block is an SVG element, which counts as the page itself although it has the focus.
  document.querySelector('g')!.focus()
  press()
  expect(postIOData).toHaveBeenCalledTimes(2)
  stop()
})
