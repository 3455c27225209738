// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { idePage } from '../page'

// With an empty loader address loadMap would return at once and add no script.
vi.mock('./settings', () => ({ ideSettings: { mapLoader: 'http://map/maps', mapKey: 'k' } }))

test('programs learn that the map is there, and the log that it is not', async () => {
  const error = vi.fn()
  Object.assign(idePage, { tracker: { error } })
  const { loadMap } = await import('./load-map')
  loadMap()
  const script = document.head.querySelector('script')!
  expect(script.src).toBe('http://map/maps?v=1.4.15&key=k&callback=amapInit')
  script.dispatchEvent(new Event('error'))
  expect(error).toHaveBeenCalledWith(
    expect.objectContaining({ event_id: 'script_onerror', code: 1, tags: ['ide', 'error'] }),
  )
  // A failed script leaves the flag unset: only the callback sets it, and the test calls that by
  // hand.
  expect(idePage.supportAMap).toBeUndefined()
  vi.spyOn(console, 'log').mockReturnValue()
  idePage.amapInit!()
  expect(idePage.supportAMap).toBe(true)
})
