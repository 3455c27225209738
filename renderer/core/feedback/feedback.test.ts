// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import MsgBox from './MsgBox.vue'
import { createMsgBox } from './msg-box'
import { $message, toast } from './toast'

// Toasts and boxes run on timers; the fake clock makes their limits exact and spares the waiting.
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a new toast takes the place of the old one and has its full time', async () => {
  const first = vi.fn()
  const second = vi.fn()
  $message.success('first').then(first)
  await vi.advanceTimersByTimeAsync(1000)
  // Replaces the first toast after 1000 ms. Even with 0 as its second argument this one lasts 3000
  // ms: it is visible after 2999 and gone one later.
  $message.warning('second', 0).then(second)
  expect(toast).toMatchObject({ msg: 'second', type: 'warning' })
  await vi.advanceTimersByTimeAsync(2999)
  expect(toast.visible).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  // The promise of the replaced toast has not resolved, so code waiting on it does not go on.
  expect([toast.visible, first.mock.calls.length, second.mock.calls.length]).toEqual([false, 0, 1])
})

test('a box without a request is an empty confirmation; refused, it fails without a value', async () => {
  const box = createMsgBox()
  const asked = box.show()
  // The request was left out, so these texts come from the defaults of createMsgBox.
  expect(box.view.value.request).toMatchObject({
    type: 'confirm',
    msg: '',
    confirmButtonText: '确定',
    cancelButtonText: '取消',
  })
  box.cancel()
  await expect(asked).rejects.toBeUndefined()
})

test('Escape refuses a question', async () => {
  const box = createMsgBox()
  const app = createApp({ render: () => h(MsgBox, { box }) })
  app.mount(document.body)
  const asked = box.confirm({ msg: '确定请假？' })
  // Gives the box a second of fake time, more than the queue's pause of 800 ms, before the key
  // comes.
  await vi.advanceTimersByTimeAsync(1000)
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect(asked).rejects.toBeUndefined()
  // Takes the box out of the document that the tests here share.
  app.unmount()
})
