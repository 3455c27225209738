// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { useResultToast } from './ResultToast'
import type { ShowResult } from './save-work'

// React reads this flag to know that act is in use; without it the act calls log warnings.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

let show: ShowResult = () => {}

function Bar() {
  const { toast, showResult } = useResultToast()
  show = showResult
  return toast
}

test('a toast takes the place of the one before and stays its full time, a failure until the next press', async () => {
  vi.useFakeTimers()
  await act(async () => createRoot(document.body).render(<Bar />))
  await act(async () => show('保存成功', true))
  await act(() => vi.advanceTimersByTimeAsync(1500))
  await act(async () => show('发布成功', true))
  // 3400 ms after the first toast, but 1900 after the second: a timer left over from the first
  // would have cleared the text at 2000.
  await act(() => vi.advanceTimersByTimeAsync(1900))
  expect(document.body.textContent).toBe('发布成功')
  // 1900 + 200 = 2100 ms, just past the two seconds.
  await act(() => vi.advanceTimersByTimeAsync(200))
  expect(document.body.textContent).toBe('')

  await act(async () => show('发布失败', false))
  const press = () => act(async () => void dispatchEvent(new Event('pointerdown')))
  // This press comes before the two seconds are over, when nothing listens yet, so it must not
  // count.
  await press()
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(document.body.textContent).toBe('发布失败')
  await press()
  expect(document.body.textContent).toBe('')
})
