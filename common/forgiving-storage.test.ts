// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'

test('neither a full storage nor a forbidden one stops a page', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  sessionStorage.setItem('film', '1')
  Object.defineProperty(window, 'localStorage', {
    configurable: true,
    get() {
      throw new DOMException('', 'SecurityError')
    },
  })
  // Comes after `film` is stored, which needs the real `setItem`, and before the import, because
  // the module takes hold of `setItem` as it loads.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  expect(await import('./forgiving-storage')).toMatchObject({ isStorageForbidden: true })
  localStorage.setItem('lesson', '5')
  // Kept in the page's own map, which the failing `setItem` does not touch.
  expect(localStorage.getItem('lesson')).toBe('5')
  sessionStorage.setItem('film', '2')
  expect(full).toHaveBeenCalled()
  expect(sessionStorage.getItem('film'), 'an old value is wrong').toBeNull()
})
