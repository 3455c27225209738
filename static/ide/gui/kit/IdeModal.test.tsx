// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { IdeModal } from './IdeModal'

// React looks for this flag when act runs and warns without it, so it has to be set before the
// first render.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

test('only a press that begins and ends beside the dialog closes it', async () => {
  const close = vi.fn()
  // The container stays outside the document; the dialog is still found below, because it is drawn
  // through a portal into document.body.
  const root = createRoot(document.createElement('div'))
  await act(async () =>
    root.render(
      <IdeModal contentLabel="画板" onRequestClose={close}>
        <canvas />
      </IdeModal>,
    ),
  )
  const canvas = document.querySelector('canvas')!
  const overlay = document.querySelector('[role=dialog]')!.parentElement!
  // A press that ends on another element clicks on what holds both.
  for (const [from, clicked, closed] of [
    [canvas, canvas, 0],
    [canvas, overlay, 0],
    [overlay, overlay, 1],
    [canvas, overlay, 1],
  ] as const) {
    // Each row must send its own press: it overwrites what the dialog remembered from the row
    // before.
    from.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    clicked.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    // The mock is not reset between rows, so the number is a running total: the last row expects 1
    // because its click adds nothing to the third row's.
    expect(close).toHaveBeenCalledTimes(closed)
  }
  await act(async () => root.unmount())
})
