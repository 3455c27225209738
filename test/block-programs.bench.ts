import { closeSharedBrowser, sharedBrowser } from './harness/browser'

/** What each program may take, as a multiple of JavaScript that does the same by hand. */
const limits: [program: string, name: string, limit: number][] = [
  ['arithmetic', 'a million turns of arithmetic', 1.5],
  ['sieve', 'a sieve on a list', 1.2],
  ['stepOfClones', 'a step of 300 clones', 1.5],
  ['flock', '150 clones that look at each other through lists', 2],
  ['countingWords', 'counting words in a text, with a pause at each turn', 3],
  ['sorting', 'a recursive sort with custom blocks', 1.5],
  ['compiling', 'compiling 1000 blocks after an edit, of the time between two steps', 0.24],
]

interface Speed {
  ratio: number
  ofStep?: number
}

/** Block programs against JavaScript that does the same by hand. */
export default async () => {
  const browser = await sharedBrowser()
  const figures = []
  for (const [program, name, limit] of limits) {
    const measured: Speed[] = []
    // A page of its own for each: what the engine has learned from one program can slow the next. And from one page to
    // the next it compiles the same program better or worse.
    for (let round = 0; round < 5; round++) {
      const page = await browser.newPage()
      await page.goto('http://127.0.0.1/test/pages/program-speed.html', { waitUntil: 'load' })
      measured.push((await page.evaluate(`speedOf('${program}')`)) as Speed)
      await page.close()
    }
    const { ratio, ofStep } = measured.sort((one, other) => one.ratio - other.ratio)[2]!
    figures.push({ name, ratio, limit })
    if (ofStep)
      figures.push({ name: 'the same, of the time between two steps', ratio: ofStep, limit: 1 / 20 })
  }
  await closeSharedBrowser()
  return figures
}
