// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { IntlProvider } from 'react-intl'
import { Provider } from 'react-redux'
import { beforeEach, expect, test, vi } from 'vitest'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { captureEvent } from '../mirror/capture'
import { followGuiState } from '../mirror/follow-gui-state'
import { mirroredState } from '../mirror/gui-state'
import type { IdeApi } from '../server/ide-api'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import { slices } from '../store/slices'
import { createIdeStore } from '../store/store'
import { setDebug } from '../store/workspace'
import { StageBar } from './StageBar'
import { StageControls } from './StageControls'
import { startStage } from './start-stage'

// Hoisted above the imports, so that matchMedia, which jsdom lacks, already exists while the
// modules load.
vi.hoisted(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, matchMedia: () => ({ matches: false }) })
})
// The mocked captureEvent is where press reads what was reported.
vi.mock('../mirror/capture', () => ({ captureEvent: vi.fn(), isCapturing: () => true }))
// jsdom cannot draw with WebGL, so the stage is started as one without it.
vi.mock('./web-gl', () => ({ webGlSupported: () => false }))
// The roots are never unmounted, and press searches the whole document, so buttons of an earlier
// test have to be removed.
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  document.body.replaceChildren()
  vi.mocked(captureEvent).mockClear()
})

/**
 * The VM, the store and both components are real, so a press travels the whole way from the button
 * to the mocked captureEvent.
 */
async function setUp() {
  const vm = new VirtualMachine()
  const locales = { locale: 'zh-cn', messages: {}, messagesByLocale: {} }
  const store = createIdeStore(slices, { locales, api: {} as IdeApi })
  const session = { vm, store, product: { mirroredState } } as IdeSession
  followGuiState(session)
  const end = startStage(vm, store)
  const box = document.body.appendChild(document.createElement('div'))
  await act(async () =>
    createRoot(box).render(
      <SessionContext value={session}>
        <Provider store={store}>
          <IntlProvider locale="zh-cn" onError={() => {}}>
            <StageBar />
            <StageControls />
          </IntlProvider>
        </Provider>
      </SessionContext>,
    ),
  )
  const press = async (...names: string[]) => {
    // One act for each name, because the second button may exist only once the first press has
    // opened its menu.
    for (const name of names) {
      // Searches the document and not just the box, so a choice is found wherever its menu is
      // rendered.
      const buttons = [...document.querySelectorAll('button')]
      // Choices have no aria-label and are found by their text.
      const button = buttons.find(button => (button.ariaLabel ?? button.textContent) === name)
      await act(async () => button!.click())
    }
    // splice empties the record as it reads it, so each call returns only what is new; press()
    // without names just reads.
    return vi
      .mocked(captureEvent)
      .mock.calls.splice(0)
      .map(([, , { data }]) => data)
  }
  const labels = () => [...box.querySelectorAll('button')].map(button => button.ariaLabel)
  return { vm, store, press, labels, end }
}

test('each choice is reported once, and not when nothing changes', async () => {
  const { press } = await setUp()
  const size = 'Switch to large stage'
  expect(await press('网格类型', '深色')).toEqual([{ stageGrid: 2 }])
  expect(await press('网格类型', '深色')).toEqual([])
  expect(await press(size, '竖屏')).toEqual([{ stageSize: 'portrait' }])
  expect(await press(size, '竖屏')).toEqual([])
  expect(await press('Enter full screen mode')).toEqual([{ stageFullScreen: true }])
  await act(async () => void document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
  expect(await press()).toEqual([{ stageFullScreen: false }])
  // The listener went with full screen, so a second Escape has nobody to report it.
  await act(async () => void document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
  expect(await press()).toEqual([])
})

test('a project brings its size and its lock, which only authors can take away', async () => {
  const { vm, store, labels } = await setUp()
  const mode = () => store.getState().scratchGui.stageSize.stageSize
  // 1280 by 720 is 16:9, which sets the mode as well as the VM's width.
  await act(async () => vm.stageListener!([1280, 720]))
  expect([mode(), vm.runtime.STAGE_WIDTH]).toEqual(['landscape_16_9', 1280])
  // 480 by 360 is 4:3, yet the mode stays at landscape_16_9.
  await act(async () => vm.stageListener!([480, 360]))
  expect(mode()).toBe('landscape_16_9')

  expect(labels()).toContain('Switch to large stage')
  // Debug is still off here, so the lock hides the menu; setting debug brings it back although the
  // lock remains.
  await act(async () => vm.lockStageSize(true))
  expect(labels()).not.toContain('Switch to large stage')
  await act(async () => void store.dispatch(setDebug(true)))
  expect(labels()).toContain('Switch to large stage')
})
