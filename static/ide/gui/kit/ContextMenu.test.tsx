// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { ContextMenu } from './ContextMenu'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
afterEach(() => void vi.useRealTimers())

test.for([
  ['lies almost still', 3, true],
  ['moves on', 30, false],
] as const)('a finger that %s opens the menu: %s', async ([, way, opens]) => {
  vi.useFakeTimers()
  const box = document.body.appendChild(document.createElement('div'))
  const entries = [{ label: '复制', onClick: () => {} }]
  await act(async () => createRoot(box).render(<ContextMenu entries={entries}>小猫</ContextMenu>))
  const touch = (type: string, clientX: number) => {
    const event = new MouseEvent(type, { bubbles: true, clientX })
    box.firstElementChild!.dispatchEvent(Object.assign(event, { pointerType: 'touch' }))
  }
  await act(async () => {
    touch('pointerdown', 100)
    touch('pointermove', 100 + way)
    vi.advanceTimersByTime(600)
  })
  expect(document.body.textContent!.includes('复制')).toBe(opens)
})
