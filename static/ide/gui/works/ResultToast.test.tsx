// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { useResultToast } from './ResultToast'
import type { ShowResult } from './save-work'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

let show: ShowResult = () => {}

function Bar() {
  const { toast, showResult } = useResultToast()
  show = showResult
  return toast
}

test('a second toast takes the place of the first and stays its full time', async () => {
  vi.useFakeTimers()
  await act(async () => createRoot(document.body).render(<Bar />))
  await act(async () => show('保存成功', true))
  await act(() => vi.advanceTimersByTimeAsync(1500))
  await act(async () => show('发布失败', false))
  await act(() => vi.advanceTimersByTimeAsync(1900))
  expect(document.body.textContent).toBe('发布失败')
  await act(() => vi.advanceTimersByTimeAsync(200))
  expect(document.body.textContent).toBe('')
})
