// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { ContextMenu } from './ContextMenu'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
afterEach(() => void vi.useRealTimers())

// A finger may stray 10 pixels: 3 keep the timer running, 30 cancel it.
test.for([
  ['lies almost still', 3, true],
  ['moves on', 30, false],
] as const)('a finger that %s opens the menu: %s', async ([, way, opens]) => {
  vi.useFakeTimers()
  const box = document.body.appendChild(document.createElement('div'))
  const entries = [{ label: '复制', onClick: () => {} }]
  const root = createRoot(box)
  // Draws into the same root each time, so the menu keeps its state from one call to the next.
  const draw = (disabled = false) =>
    act(async () =>
      root.render(
        <ContextMenu entries={entries} disabled={disabled}>
          小猫
        </ContextMenu>,
      ),
    )
  await draw()
  const touch = (type: string, clientX: number) => {
    // A mouse event brings `clientX` and a `button` of 0, which holding requires; `pointerType` is
    // added by hand.
    const event = new MouseEvent(type, { bubbles: true, clientX })
    box.firstElementChild!.dispatchEvent(Object.assign(event, { pointerType: 'touch' }))
  }
  // 600 ms is past the 500 that a finger has to hold.
  await act(async () => {
    touch('pointerdown', 100)
    touch('pointermove', 100 + way)
    vi.advanceTimersByTime(600)
  })
  // Searches the whole body, wherever the popover is drawn. A case must therefore end closed, or
  // the next one would find its text.
  const isOpen = () => document.body.textContent!.includes('复制')
  expect(isOpen()).toBe(opens)
  // A drag ends it for good.
  await draw(true)
  // Disabling has cleared the point, so enabling again has nothing to open.
  await draw()
  expect(isOpen()).toBe(false)
})
