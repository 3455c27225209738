/*
 * Feeds made-up navigator fields to the browser checks, so that the answers don't depend on the
 * machine that runs the tests.
 */
import { expect, test, vi } from 'vitest'
import { checkBrowser, isIpad, isMac } from './browser'

// The first mark in the list wins: "Edge/18" is found before "chrome", while "Edg/120" holds no
// "edge" and counts as Chrome.
test.each([
  ['Mozilla/5.0 tavomi/1.27.7 electron/1.27.7 Chrome/120 Safari/537.36', 'tavoMi'],
  ['Mozilla/5.0 Chrome/70 Safari/537.36 Edge/18', 'Edge'],
  ['Mozilla/5.0 Chrome/120 Safari/537.36 Edg/120', 'Chrome'],
  ['Mozilla/5.0 Version/13.1 Safari/605', 'Safari'],
  ['Mozilla/5.0 Firefox/120', '火狐'],
  ['curl/8', undefined],
])('%s is %s', (userAgent, name) => {
  // The Chrome rows look into mimeTypes, which must therefore exist.
  vi.stubGlobal('navigator', { mimeTypes: {} })
  expect(checkBrowser(userAgent)).toBe(name)
})

test.each([
  ['a Mac', { maxTouchPoints: 0 }, [false, true]],
  ['an iPad that calls itself one', { maxTouchPoints: 5 }, [true, false]],
  ['an iPad', { userAgent: 'Mozilla/5.0 (iPad)', platform: 'iPad' }, [true, false]],
])('tablet or Mac: %s', (_name, fields, answers) => {
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Macintosh)', platform: 'MacIntel', ...fields })
  expect([isIpad(), isMac()]).toEqual(answers)
})
