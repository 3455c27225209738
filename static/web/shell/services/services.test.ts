// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref, withDirectives } from 'vue'
import { vTakesKeys } from '#common/ui/takes-keys'
import { $msgBox, box, boxQueue } from './message-box'
import PictureViewer from './PictureViewer.vue'
import { $previewPic, viewer } from './picture-viewer'
import { $vmessage, toast } from './toast'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

// The first toast would last until 3000 ms. Its caller is checked at 2900, so only the replacement
// at 1000 can have settled it. The second one has 100 of its 2000 ms left by then.
test('a newer toast takes the place of the old one, whose caller goes on', async () => {
  const saved = vi.fn()
  $vmessage.success('保存成功').then(saved)
  await vi.advanceTimersByTimeAsync(1000)
  expect(saved).not.toHaveBeenCalled()
  $vmessage.error('网络断开', 2000)
  await vi.advanceTimersByTimeAsync(1900)
  expect(saved).toHaveBeenCalled()
  expect(toast).toMatchObject({ visible: true, msg: '网络断开', type: 'error' })
  await vi.advanceTimersByTimeAsync(100)
  expect(toast.visible).toBe(false)
})

// Both questions are asked at once, so the second waits in the queue. The 499 and 1 ms steps meet
// the queue's pause of 500 exactly.
test('a refused question says how, and the next one comes half a second later', async () => {
  const answers = ['退出课堂', '提示'].map(title =>
    $msgBox.confirm({ title }).catch(({ message }) => message),
  )
  expect(box.value.request).toMatchObject({
    title: '退出课堂',
    confirmButtonText: '确定',
    cancelButtonText: '取消',
  })
  boxQueue.cancel()
  await vi.advanceTimersByTimeAsync(499)
  expect(box.value.visible).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  boxQueue.close()
  expect(await Promise.all(answers)).toEqual(['cancel', 'close'])
})

test('a picture shrinks to a last size about its centre', () => {
  $previewPic.show('a.png')
  Object.assign(viewer, { picWidth: 100, picHeight: 50 })
  for (let turn = 0; turn < 14; turn++) $previewPic.narrow()
  expect(viewer.scale).toBe(0.04)
  expect([viewer.left, viewer.top].map(Math.round)).toEqual([48, 24])
})

test('a picture that is still on its way opens at once, and comes to nobody who has gone on', async () => {
  // Takes the resolver out of the promise, so that the address can arrive after the viewer has
  // been closed.
  let resolve = (_address: string) => {}
  const shown = $previewPic.showComing(new Promise(done => (resolve = done)))
  expect(viewer).toMatchObject({ previewPicVisible: true, src: '' })
  $previewPic.close()
  resolve('late.png')
  await shown
  expect(viewer.previewPicVisible).toBe(false)
  // Nobody closes the viewer this time, so the failure closes it and reaches the caller.
  const failed = $previewPic.showComing(Promise.reject(new Error('gone')))
  await expect(failed).rejects.toThrow('gone')
  expect(viewer.previewPicVisible).toBe(false)
})

test('a class page that follows another keeps pictures in its own layer', async () => {
  const page = ref('first')
  const app = createApp(() => h(PictureViewer, { key: page.value, inPage: true }))
  app.mount(document.createElement('div'))
  // A new key makes Vue replace the component instead of updating it. The one that leaves must not
  // clear the flag its successor relies on.
  page.value = 'second'
  await nextTick()
  expect(viewer.inPage).toBe(true)
  app.unmount()
  expect(viewer.inPage).toBe(false)
})

test('Escape closes the enlarged picture alone, and leaves the keyboard to the chat beside it', async () => {
  const closeDialog = vi.fn()
  // It has to hang in the document, since a detached element cannot take the focus.
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(() => [
    withDirectives(h('div', h('button', { 'data-closes': true, onClick: closeDialog })), [[vTakesKeys]]),
    h(PictureViewer, { inPage: true }),
    h('textarea'),
  ])
  app.mount(root)
  await nextTick()
  const chat = root.querySelector('textarea')!
  const press = async (fields: KeyboardEventInit = {}) => {
    // Sent from whatever has the focus, as a real key press would be; without a focused field that
    // is the body.
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, ...fields }),
    )
    await nextTick()
  }
  // One round with the student typing in the chat and one without: opening and closing the picture
  // must leave the focus as it was in both.
  for (const types of [true, false]) {
    if (types) chat.focus()
    else chat.blur()
    $previewPic.show('a.png')
    await nextTick()
    expect(document.activeElement === chat).toBe(types)
    // It gives up the word that is being chosen.
    if (types) await press({ isComposing: true })
    expect(viewer.previewPicVisible).toBe(true)
    await press()
    expect([viewer.previewPicVisible, document.activeElement === chat]).toEqual([false, types])
  }
  expect(closeDialog).not.toHaveBeenCalled()
  app.unmount()
})
