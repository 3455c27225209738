// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { ActionMenu } from './ActionMenu'

// React's `act` logs a warning on state updates unless this global flag is set.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
// Runs after a failed test too, so the fake clock from `setUp` does not outlive it.
afterEach(() => void vi.useRealTimers())

/**
 * Renders a menu into a box of its own. The boxes stay in the body, so the helpers look inside
 * their own box and never meet a button of an earlier test.
 */
async function setUp(withAction = true) {
  vi.useFakeTimers()
  const [main, more] = [vi.fn(), vi.fn()]
  const box = document.body.appendChild(document.createElement('div'))
  const moreButtons = [
    { title: '上传', iconName: 'plus', onClick: more } as const,
    { title: '绘制', iconName: 'image' } as const,
  ]
  // Awaiting `act` lets the mount effect run, so the menu's native listeners are in place before
  // the first event is fired.
  await act(async () =>
    createRoot(box).render(
      <ActionMenu
        title="添加"
        icon="plus"
        onClick={withAction ? main : undefined}
        moreButtons={moreButtons}
      />,
    ),
  )
  const menu = box.firstElementChild!
  // Plays the browser's part: a touch is followed by a click unless a listener prevented its
  // default. `cancelable` has to be set, or `preventDefault` would have no effect and the click
  // would come every time.
  const fire = (element: Element, type: string) =>
    act(async () => {
      const event = new Event(type, { bubbles: true, cancelable: true })
      element.dispatchEvent(event)
      if (type === 'touchstart' && !event.defaultPrevented)
        element.dispatchEvent(new Event('click', { bubbles: true }))
    })
  const button = (title: string) => box.querySelector(`[aria-label=${title}]`)!
  // Advancing inside `act` draws what the timers have set before the next expectation reads the
  // class.
  const wait = (time: number) => act(async () => void vi.advanceTimersByTime(time))
  const isOpen = () => /open/.test(menu.className)
  return { menu, fire, button, wait, isOpen, main, more }
}

test('the column stays while the pointer is away for less than 300 ms', async () => {
  const { menu, fire, wait, isOpen } = await setUp()
  await fire(menu, 'mouseenter')
  expect(isOpen()).toBe(true)
  await fire(menu, 'mouseleave')
  await wait(299)
  await fire(menu, 'mouseenter')
  // Had the second `mouseenter` not cancelled the timer, it would have fired 1 ms into this wait.
  await wait(300)
  expect(isOpen()).toBe(true)
  await fire(menu, 'mouseleave')
  await wait(300)
  expect(isOpen()).toBe(false)
})

test('the first tap opens the column, the second runs the main action; a tap elsewhere closes', async () => {
  const { fire, button, isOpen, main, more } = await setUp()
  // The menu prevents the default of this touch, so no click follows and `main` stays uncalled.
  await fire(button('添加'), 'touchstart')
  expect(isOpen()).toBe(true)
  expect(main).not.toHaveBeenCalled()
  // Now the column is open, so the touch passes, the click follows, and running the action closes
  // the column.
  await fire(button('添加'), 'touchstart')
  expect(main).toHaveBeenCalledOnce()
  expect(isOpen()).toBe(false)
  await fire(button('添加'), 'touchstart')
  await fire(document.body, 'touchstart')
  expect(isOpen()).toBe(false)
  await fire(button('添加'), 'touchstart')
  // This button has no action, yet pressing it closes the column.
  await fire(button('绘制'), 'click')
  expect(isOpen()).toBe(false)
  // The closed column is still in the DOM, so its buttons can be clicked here without opening it
  // first.
  await fire(button('上传'), 'click')
  expect(more).toHaveBeenCalledOnce()
})

test('without a main action a press opens the column, or leaves it open', async () => {
  const { menu, fire, button, isOpen } = await setUp(false)
  await fire(button('添加'), 'click')
  expect(isOpen()).toBe(true)
  // The pointer has opened the column already; the press must not work as a toggle and close it.
  await fire(menu, 'mouseenter')
  await fire(button('添加'), 'click')
  expect(isOpen()).toBe(true)
})
