// @vitest-environment jsdom

import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref, withDirectives } from 'vue'
import { directives } from './directives'
import { toast } from './feedback/toast'

/** An element with one directive, and its box. */
function placed(name: string, value: unknown, box: string) {
  // A ref, so that a test can assign a new value and have the render run the directive's updated
  // hook.
  const given = ref(value)
  const root = document.createElement('div')
  createApp({ render: () => withDirectives(h('p'), [[directives[name]!, given.value]]) }).mount(root)
  return { given, element: root.firstElementChild as HTMLElement, box: root.querySelector<HTMLElement>(box)! }
}

test('a spinner shows from the start, and leaves the element as it was', async () => {
  const { given, element, box } = placed('loading', true, '.directive_loading')
  // The paragraph has no inline position of its own, so it is lent relative while the spinner
  // shows.
  expect([box.hidden, element.style.position]).toEqual([false, 'relative'])
  given.value = { visible: false }
  await nextTick()
  // The position returns to the empty string it had before, and the box is only hidden, not
  // removed.
  expect([box.hidden, element.style.position]).toEqual([true, ''])
})

test('the error notice loads again by the handler of the moment', async () => {
  const [before, after] = [vi.fn(), vi.fn()]
  const { given, box } = placed('loadError', { visible: false, handle: before }, '.directive_loadError')
  expect(box.hidden).toBe(true)
  // Replaces the handler after mounting, while the button stays the same one. A button bound to
  // its first handler would call before.
  given.value = { visible: true, mask: true, handle: after }
  await nextTick()
  expect([box.hidden, box.classList.contains('hasMask')]).toEqual([false, true])
  expect(box.textContent).toContain('数据加载出错啦！请点击刷新试试~')
  box.querySelector('button')!.click()
  expect([before.mock.calls.length, after.mock.calls.length]).toEqual([0, 1])
})

test('a disabled element says why it takes no press', () => {
  const { element, box } = placed('prohibit', { disabled: true, title: '还不能点' }, '.v_prohibit_mask')
  const press = vi.fn()
  // Listens on the element around the mask, so a count of zero proves that the click did not
  // bubble up from the mask.
  element.addEventListener('click', press)
  box.click()
  // The reason reaches the student through the shared toast, whose text is read here directly.
  expect([element.className, toast.msg, press.mock.calls.length]).toEqual(['v_prohibit', '还不能点', 0])
})
