/*
 * Renders a component for a test inside the contexts it reads: session, store and messages. The
 * caller brings the VM; store and session are made anew by each call. The VM's first targets
 * update is sent after the render, and the caller gets back the box, the session, the store and a
 * way to fire pointer events.
 */
import { act, type ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { IntlProvider } from 'react-intl'
import { Provider } from 'react-redux'
import { onTestFinished } from 'vitest'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { chinese } from '../messages/zh-cn'
import type { IdeApi } from '../server/ide-api'
import { Layers } from '../session/layers'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import { followVm } from '../session/vm-events'
import { startLocales } from '../store/locales'
import { slices } from '../store/slices'
import { createIdeStore } from '../store/store'

// React warns about state updates in `act` unless this flag is set.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

/** Shows a piece of the IDE with a store of its own until the test is over. The page has no layout. */
export async function mount(element: ReactNode, vm: VirtualMachine) {
  const store = createIdeStore(slices, {
    locales: startLocales({ 'zh-cn': chinese }, '', ''),
    scratchGui: { vm },
    api: {} as IdeApi,
  })
  // The cast hides that only these members exist: a component that reads another, such as
  // `product`, gets undefined.
  const session = {
    vm,
    store,
    layers: new Layers(),
    endpoints: {},
    stopAll: () => vm.stopAll(),
  } as unknown as IdeSession
  // Comes before `emitTargetsUpdate` below, whose news is meant for the store.
  followVm(session)
  const box = document.body.appendChild(document.createElement('div'))
  const root = createRoot(box)
  onTestFinished(async () => {
    // Effects are cleaned up while their elements are still in the page.
    await act(async () => root.unmount())
    box.remove()
  })
  await act(async () => {
    root.render(
      <SessionContext value={session}>
        <Provider store={store}>
          <IntlProvider locale="zh-cn" messages={chinese}>
            {element}
          </IntlProvider>
        </Provider>
      </SessionContext>,
    )
  })
  await act(async () => vm.emitTargetsUpdate(true))
  return {
    box,
    session,
    store,
    /** Input events at places of the window, one right after the other. Moves are made with a button held down. */
    fire: (
      ...events: [target: EventTarget, type: string, x: number, y?: number, button?: number, held?: number][]
    ) =>
      act(async () => {
        // One `act` spans the whole list, so a render may wait until the last event. What has to
        // meet the new render needs a `fire` of its own. `buttons` stays 1 for a pointerup too,
        // unless the tuple says otherwise.
        for (const [target, type, clientX, clientY = 50, button = 0, buttons = 1] of events) {
          const init = { clientX, clientY, button, buttons, isPrimary: true, bubbles: true, cancelable: true }
          target.dispatchEvent(new PointerEvent(type, init))
        }
      }),
  }
}
