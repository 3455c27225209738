/*
 * Sends addresses through the relay path and back, and checks where a page finds the shell's
 * settings.
 */
import { afterEach, expect, test } from 'vitest'
import { localDeployment, shellGlobals } from './deployment'
import { relayed, relayTarget } from './relay'

// The flag lies on the global object, and would switch the relay on for later tests.
afterEach(() => Reflect.deleteProperty(globalThis, 'tavomiRelay'))

test('only addresses of the school go through the relay, and come out of it as they were', () => {
  const own = `${localDeployment.apiOrigin}/v1/login?token=a%26b`
  // Without the flag there is no relay, so even a school address stays as it is.
  expect(relayed(own)).toBe(own)
  Object.assign(globalThis, { tavomiRelay: true })
  expect(relayTarget(relayed(own))).toBe(own)
  expect(relayed('https://elsewhere.example/x')).toBe('https://elsewhere.example/x')
  expect(relayed('/local/file')).toBe('/local/file')
  expect(relayTarget('/static/web/index.html')).toBeUndefined()
})

test('a frame that has missed the settings takes those of the page around it', () => {
  const foreign = {
    get tavomiDeployment(): never {
      // Stands for a page of another origin, where reading a property throws.
      throw new DOMException('Blocked', 'SecurityError')
    },
  }
  const outer = { tavomiDeployment: localDeployment, tavomiRelay: true, parent: foreign }
  expect(shellGlobals({ parent: outer })).toBe(outer)
  expect(shellGlobals(outer)).toBe(outer)
  const alone = { parent: foreign }
  // When the page around cannot be read, the frame falls back on its own globals.
  expect(shellGlobals(alone)).toBe(alone)
})
