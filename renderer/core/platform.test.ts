// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'

// `platform` works its constants out once, while it loads. Without a fresh module registry the
// later cases would read the first one's version.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.resetModules()
})

test.each([
  ['the web site', undefined, '1.27.7.11491'],
  ['its own version', '1.27.7', '1.27.7.11491'],
  ['another version', '1.28.0', '1.28.0'],
])('what a student reads of %s', async (_, version, shown) => {
  vi.stubGlobal('tavomiDesktop', version && { facts: { version } })
  expect((await import('./platform')).shownVersion).toBe(shown)
})
