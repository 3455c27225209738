// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type App, createApp, nextTick } from 'vue'
import LoadPic from './LoadPic.vue'

let app: App
let place: HTMLElement
const image = () => place.querySelector('img')!
const address = () => image().getAttribute('src')

/**
 * Replaces both shared variables, so the helpers above read only the picture mounted last. An app
 * mounted before must be unmounted, or kept, by the test itself.
 */
function show(waits = false, photo = false) {
  place = document.createElement('div')
  app = createApp(LoadPic, { src: '/bird.svg', type: 'auto', waits, photo })
  app.mount(place)
}

beforeEach(() => {
  // The fixed start makes the addresses predictable: the first new try comes 9000 ms after 1000
  // and so bears t=10000.
  vi.useFakeTimers({ now: 1000 })
  show()
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

test('a picture without a sign is asked for anew, and after three tries by a press', async () => {
  const addresses = [address()]
  for (let tries = 0; tries < 2; tries++) {
    await vi.advanceTimersByTimeAsync(9000)
    addresses.push(address())
  }
  expect(addresses).toEqual(['/bird.svg', '/bird.svg?t=10000', '/bird.svg?t=19000'])
  expect(place.textContent).toBe('')
  await vi.advanceTimersByTimeAsync(8000)
  expect(place.textContent).toBe('点击刷新')
  place.querySelector('button')!.click()
  await nextTick()
  expect([address(), place.textContent]).toEqual(['/bird.svg?t=27000', ''])
  image().dispatchEvent(new Event('load'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect([address(), place.textContent]).toEqual(['/bird.svg?t=27000', ''])
})

test('a slow picture is left to come', async () => {
  // jsdom loads no pictures by itself, so the width is set by hand: it is the sign that something
  // of the picture has arrived.
  Object.defineProperty(image(), 'naturalWidth', { value: 640 })
  await vi.advanceTimersByTimeAsync(40_000)
  expect([address(), place.textContent]).toEqual(['/bird.svg', ''])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(place.textContent).toBe('点击刷新')
})

test('one of many is never begun anew by itself, and may come late; a press first closes dead connections', async () => {
  const request = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('away'))
  app.unmount()
  show(true)
  await vi.advanceTimersByTimeAsync(59_000)
  expect([address(), place.textContent]).toEqual(['/bird.svg', ''])
  await vi.advanceTimersByTimeAsync(1000)
  expect([address(), place.textContent]).toEqual(['/bird.svg', '点击刷新'])
  expect(request).not.toHaveBeenCalled()
  place.querySelector('button')!.click()
  await vi.advanceTimersByTimeAsync(1000)
  // The press came at 61000, but the address bears 62000: here it changes a second later, and does
  // so although every request fails.
  expect([address(), place.textContent]).toEqual(['/bird.svg?t=62000', ''])
  expect(request).toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(place.textContent).toBe('点击刷新')
  // The first address was given up long ago, yet a load event that comes after the button has
  // appeared still takes the button away.
  image().dispatchEvent(new Event('load'))
  await nextTick()
  expect(place.textContent).toBe('')
})

test('of many photos each leaves the line to the lesson until the one before has come', async () => {
  const answers: ((reply: Response) => void)[] = []
  const request = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => new Promise(answer => answers.push(answer)))
  // Nothing in this file restores fetch after the test before, so its calls are cleared, lest they
  // count below.
  request.mockClear()
  app.unmount()
  show(true, true)
  // The next call overwrites the variable, and the hook at the end unmounts only the second app.
  const first = app
  show(true, true)
  await vi.advanceTimersByTimeAsync(100)
  // Both photos are mounted, but the second sends its request only once the first has its answer.
  expect(request).toHaveBeenCalledTimes(1)
  answers[0]!(new Response('photo'))
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2))
  answers[1]!(new Response('photo'))
  // This is the second photo's address. Its type is image/png whatever the bytes are, as photoOf
  // sets it.
  await vi.waitFor(() => expect(address()).toBe(`data:image/png;base64,${btoa('photo')}`))
  first.unmount()
})
