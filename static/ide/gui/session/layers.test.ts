/*
 * Checks the order in which `Layers` closes a message and calls back, that a question gets one
 * answer, and that opening a project outranks the end of a save. `get` is read afresh after each
 * step, because every change replaces the state object.
 */
import { expect, test, vi } from 'vitest'
import { Layers } from './layers'

// "b" replaces "a", whose callback is lost. `hideAlert` clears the state first; if it cleared
// after the callback, "c" would vanish at once.
test('a message closes before its callback runs, so that the callback can show the next one', () => {
  const layers = new Layers()
  const [first, second] = [vi.fn(), vi.fn(() => layers.customAlert('c'))]
  layers.customAlert('a', '', first)
  layers.customAlert('b', '标题', second)
  expect(layers.get().alert).toMatchObject({ message: 'b', title: '标题' })
  layers.hideAlert()
  expect(first).not.toHaveBeenCalled()
  expect(layers.get().alert?.message).toBe('c')
})

test.for(['onConfirm', 'onClose', 'onCancel'] as const)('a question is answered by %s alone', answer => {
  const layers = new Layers()
  const answers = { onConfirm: vi.fn(), onClose: vi.fn(), onCancel: vi.fn() }
  layers.customConfirm(undefined, undefined, answers.onConfirm, answers.onClose, answers.onCancel)
  expect(layers.get().confirm).toMatchObject({ message: '请确认', title: '提示' })
  layers.answerConfirm(answer)
  expect(layers.get().confirm).toBeNull()
  for (const [name, callback] of Object.entries(answers))
    expect(callback).toHaveBeenCalledTimes(name === answer ? 1 : 0)
})

// `handleOpening(true)` makes `handleLoading(false)` return early; `handleOpening(false)` drops
// that mark first and so can hide the layer.
test('a save that ends while the next project is being opened leaves that one covered', () => {
  const { handleLoading, handleOpening, get } = new Layers()
  const shown = () => get().loading && get().loadingMsg
  handleLoading(true, '作品保存中')
  handleOpening(true, '开始下载作品')
  handleLoading(false)
  expect(shown()).toBe('开始下载作品')
  handleOpening(false)
  expect(shown()).toBe(false)
})
