import { closeSharedBrowser, sharedBrowser } from './harness/browser'

type Figure = { ratio: number }

/** Block programs against JavaScript that does the same by hand. */
export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/program-speed.html', { waitUntil: 'load' })
  const figures = (await page.evaluate('speedOfPrograms()')) as {
    arithmetic: Figure
    sieve: Figure
    clones: Figure & { ofStep: number }
  }
  await page.close()
  await closeSharedBrowser()
  const { arithmetic, sieve, clones } = figures
  return [
    { name: 'a million turns of arithmetic', ratio: arithmetic.ratio, limit: 8 },
    { name: 'a sieve on a list', ratio: sieve.ratio, limit: 3 },
    { name: 'a step of 300 clones', ratio: clones.ratio, limit: 4 },
    { name: 'the same, of the time between two steps', ratio: clones.ofStep, limit: 1 / 20 },
  ]
}
