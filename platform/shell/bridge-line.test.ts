import { expect, test } from 'vitest'
import { bridgeLine } from './bridge-line'

test('a connection takes over from one that only looks alive, and the page keeps little for it', () => {
  const heard: string[] = []
  const counts: string[] = []
  const main = bridgeLine(text => heard.push(text))
  const page = bridgeLine(() => {})
  /** Joins both ends. What the page says is on its way until it is let through. */
  function join(): () => void {
    const way: string[] = []
    const toPage = page.connect({ readyState: 1, send: text => way.push(text) })
    const send = (text: string) => {
      counts.push(text)
      toPage(text)
    }
    const toMain = main.connect({ readyState: 1, send })
    return () => way.splice(0).forEach(toMain)
  }
  const arriveByFirst = join()
  const said = Array.from({ length: 1000 }, (_, index) => JSON.stringify([index, 'x'.repeat(1000)]))
  for (const text of said.slice(0, -1)) {
    page.send(text)
    arriveByFirst()
  }
  // Once for every 64 KB, of which the page keeps no more than that.
  expect(counts.length).toBeGreaterThan(14)
  page.send(said.at(-1)!)
  const arriveBySecond = join()
  arriveBySecond()
  arriveByFirst()
  expect(heard).toEqual(said)
})
