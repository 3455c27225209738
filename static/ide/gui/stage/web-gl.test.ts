/*
 * Loads the WebGL check twice in each case and counts how often the page asks to be loaded again.
 * Module state is dropped between the two loads while the stubbed session storage stays, so only
 * the stored mark can hold back a second reload.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const page = vi.hoisted(() => ({ idePage: {}, hostPage: {} as object }))
vi.mock('../page', () => page)
beforeEach(() => {
  const kept = new Map<string, string>()
  const sessionStorage = { getItem: (key: string) => kept.get(key), setItem: kept.set.bind(kept) }
  vi.stubGlobal('sessionStorage', sessionStorage)
})
afterEach(() => void vi.unstubAllGlobals())

test.for([
  ['works', {}, { webgl: 'enabled' }, 0],
  ['is off', null, { webgl: 'disabled_off' }, 0],
  ['should work', null, { webgl: 'disabled_off', webgl2: 'enabled' }, 1],
] as const)('WebGL %s: the window is loaded again at most once', async ([, context, features, reloads]) => {
  const _reload = vi.fn()
  page.hostPage = { _supportWebGl: () => features, _reload }
  vi.stubGlobal('navigator', { userAgent: '' })
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) })
  for (const _load of ['first', 'second']) {
    // Without this the second import would return the same module, whose cached answer skips the
    // check.
    vi.resetModules()
    const { webGlSupported } = await import('./web-gl')
    expect(webGlSupported()).toBe(context !== null)
  }
  expect(_reload).toHaveBeenCalledTimes(reloads)
})
