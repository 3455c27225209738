import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame, Page } from 'puppeteer-core'
import { areas } from '#service/areas'
import { type Service, startService } from '#service/core/service'
import { type AppOptions, TestApp } from './app'
import { dist } from './browser'
import { homeReady } from './home'
import { signIn } from './sign-in'

/**
 * What is waited for, the bare work of the same kind, and how many times as long it may take. So many milliseconds are
 * always within: on a fast computer the bare work takes next to nothing.
 */
type Figure = readonly [name: string, bare: string, limit: number, always?: number]

/** Takes a measured time, in milliseconds. */
export type Note<Figures extends readonly Figure[]> = (name: Figures[number][0 | 1], time: number) => void

/** Medians of some rounds. Both sides of a figure are measured in turns, since other work may slow them down. */
export async function ratios<const Figures extends readonly Figure[]>(
  figures: Figures,
  measure: (note: Note<Figures>) => Promise<void>,
  rounds = 7,
): Promise<{ name: string; ratio: number; limit: number }[]> {
  const times = new Map<string, number[]>()
  // In the first round the browser has yet to compile what it runs.
  await measure(() => {})
  for (let round = 0; round < rounds; round++)
    await measure((name, time) => times.set(name, [...(times.get(name) ?? []), time]))
  const median = (name: string) => {
    const sorted = times.get(name)!.toSorted((one, other) => one - other)
    return sorted[Math.floor(sorted.length / 2)]!
  }
  return figures.map(([name, bare, limit, always = 0]) => {
    const [ours, least] = [median(name), median(bare)]
    return {
      name: `${name} (${Math.round(ours)} ms), against ${bare} (${Math.round(least)} ms)`,
      ratio: ours / least,
      limit: Math.max(limit, Math.ceil((always / least) * 100) / 100),
    }
  })
}

/** When the page shows it. */
export async function moment(page: Page | Frame, look: () => number | false | undefined): Promise<number> {
  return (await (await page.waitForFunction(look)).jsonValue()) as number
}

/** When something was first painted. */
export const painted = () => {
  const [entry] = performance.getEntriesByName('first-contentful-paint')
  return entry && performance.timeOrigin + entry.startTime
}

/** Runs the application with a student who has signed in and has no lessons. */
export async function withApp<Result>(
  run: (app: TestApp, service: Service) => Promise<Result>,
  options: AppOptions = {},
): Promise<Result> {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const service = await startService({ folder, areas, pages: dist })
  const app = new TestApp(service.origin, { screen: [1280, 800], ownPace: true, ...options })
  try {
    // As the service does that runs by itself: the bodies of all saved works would pile up in its memory.
    service.control.keepsRequests = false
    const { lessons, account } = service.control.areas
    lessons.set(account.first.id, [])
    await app.start()
    await signIn(await app.page('main'), service)
    return await run(app, service)
  } finally {
    await app.remove()
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  }
}

/** The home page, ready for a press. */
export async function home(app: TestApp): Promise<Page> {
  await app.windows('main')
  const page = await app.page('main')
  await homeReady(page)
  return page
}

/** Presses the button and answers when. */
export function press(page: Page, caption: string): Promise<number> {
  return page.evaluate(text => {
    const buttons = [...document.querySelectorAll('button')]
    buttons.find(({ innerText }) => innerText.trim() === text)!.click()
    return Date.now()
  }, caption)
}
