// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { IdeApi } from '../server/ide-api'
import { Layers } from '../session/layers'
import type { IdeSession } from '../session/session'
import { slices } from '../store/slices'
import { createIdeStore } from '../store/store'
import { captureEvent } from './capture'
import { followGuiState, showGuiState } from './follow-gui-state'
import { mirroredState } from './gui-state'

vi.hoisted(() => Object.assign(globalThis, { matchMedia: () => ({ matches: false }) }))
vi.mock('./capture', () => ({ captureEvent: vi.fn(), isCapturing: () => true }))

function setUp() {
  vi.mocked(captureEvent).mockClear()
  const locales = { locale: 'zh-cn', messages: {}, messagesByLocale: {} }
  const store = createIdeStore(slices, { locales, api: {} as IdeApi })
  const vm = { stopAll: vi.fn() }
  const program = { greenFlag: vi.fn(), stopAll: vi.fn() }
  const session = { ...program, vm, store, product: { mirroredState }, layers: new Layers() }
  followGuiState(session as unknown as IdeSession)
  const show = (state: Record<string, unknown>) => {
    showGuiState(session as unknown as IdeSession, state)
    return vi
      .mocked(captureEvent)
      .mock.calls.splice(0)
      .map(([, , { data }]) => data)
  }
  return { ...session, show }
}

test.for([
  ['activateTab', 2, 0],
  ['stageFullScreen', true, false],
  ['stageGrid', 2, 0],
  ['stageSize', 'portrait', 'landscape_4_3'],
  ['workspaceFullScreen', true, false],
  ['backdropLibState', true, false],
  ['cameraState', true, false],
  ['costumeLibState', true, false],
  ['soundLibState', true, false],
  ['spriteLibState', true, false],
  ['soundRecorderState', true, false],
  ['paintState', true, false],
  ['soundEditorState', true, false],
  ['dirPopover', true, false],
])('what is taken over as %s is reported as that, once', ([key, value, other]) => {
  const { show } = setUp()
  for (const next of [value, other]) {
    expect(show({ [key as string]: next })).toEqual([{ [key as string]: next }])
    expect(show({ [key as string]: next })).toEqual([])
  }
})

test('the same stage size stops the program, too; an unknown one changes nothing', () => {
  const { show, vm, store } = setUp()
  show({ stageSize: 'landscape_4_3' })
  expect(vm.stopAll).toHaveBeenCalledOnce()
  expect(show({ stageSize: 'round' })).toEqual([])
  expect(store.getState().scratchGui.stageSize.stageSize).toBe('landscape_4_3')
})

test('the program, the bin, and what the tabs are asked to select', () => {
  const { show, greenFlag, stopAll, layers, store } = setUp()
  show({ vmRun: true })
  expect(greenFlag).toHaveBeenCalledOnce()
  show({ vmRun: false })
  expect(stopAll).toHaveBeenCalledOnce()
  show({ show: true, open: true })
  expect(layers.get()).toMatchObject({ trashShow: true, trashOpen: true })
  show({ costumeIndex: 3, soundIndex: 1 })
  expect(store.getState().scratchGui.selectIndex).toEqual({ costumeIndex: 3, soundIndex: 1 })
})
