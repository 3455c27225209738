import { execFileSync } from 'node:child_process'
import { availableParallelism } from 'node:os'
import type { Frame } from 'puppeteer-core'
import { account as teacher } from '#service/teacher'
import { pressClose } from './harness/app'
import { beginClass, waitForClass } from './harness/bench-class'
import { drag, place } from './harness/blocks'
import { relayOrigins, startTestBrowser } from './harness/browser'
import { ideOf } from './harness/class-ide'
import { home, press, withApp } from './harness/waits'

const script = 'event_whenflagclicked'
/** Together shorter than the video. */
const drags = 5
const seconds = 2
/** To the right of the lesson's video. */
const middle = { x: 1080, y: 400 }

/** Binds this process, and what it starts from now on, to so many cores. */
function useCores(count: number): void {
  execFileSync('taskset', ['-a', '-p', '-c', `0-${count - 1}`, String(process.pid)])
}

/** Whether a block follows the pointer in class as it does without one, on a computer with two cores. */
export default async () => {
  // No other system lets a program bind what it starts.
  if (process.platform !== 'linux') return []
  const others = await startTestBrowser()
  const cores = availableParallelism()
  useCores(2)
  try {
    return await withApp(async (app, service) => {
      // The school runs elsewhere.
      useCores(cores)
      await press(await home(app), '图形编程')
      const editor = await app.page('class')
      const alone = await longestFreeze(await ideOf(editor))
      await pressClose(editor)
      await editor.waitForSelector('[role=alertdialog]')
      await press(editor, '不保存')

      relayOrigins.add(service.origin)
      const page = await waitForClass(app, service)
      await beginClass(page, await others.browser.newPage(), service)
      await page.locator('aside [title="收起"]').click()
      const ide = await ideOf(page)
      await drag(ide, await place(ide, script), middle)
      const { account, messaging } = service.control.areas
      const video = { type: 'VIDEO', id: 31, name: '小猫学走路', pauses: [] }
      messaging.command(teacher, `u-${account.first.id}`, { ...video, sequenceNumber: service.control.now() })
      await page.waitForFunction(() => document.querySelector<HTMLVideoElement>('.player video')?.currentTime)
      // The panel opens for the news that a video has come.
      await page.locator('aside [title="收起"]').click()
      const inClass = await longestFreeze(ide)
      relayOrigins.delete(service.origin)
      const name = `longest freeze of a dragged block in class (${Math.round(inClass)} ms), against the same without a class (${Math.round(alone)} ms), on two cores`
      return [{ name, ratio: inClass / alone, limit: 2 }]
    })
  } finally {
    useCores(cores)
    await others.close()
  }
}

/** Pulls a block round and round. Answers how long it stood still at most, in milliseconds: the median of some drags. */
async function longestFreeze(ide: Frame): Promise<number> {
  const { mouse } = ide.page()
  const freezes: number[] = []
  for (let count = 0; count < drags; count++) {
    const from = await place(ide, script)
    await mouse.move(from.x, from.y)
    await mouse.down()
    await mouse.move(middle.x + 80, middle.y, { steps: 5 })
    const freeze = ide.evaluate(watchBlock, seconds * 1000)
    for (let turn = 0, end = Date.now() + seconds * 1000; Date.now() < end; turn += 0.1)
      await mouse.move(middle.x + 80 * Math.cos(turn), middle.y + 80 * Math.sin(turn))
    freezes.push(await freeze)
    await mouse.move(middle.x, middle.y)
    await mouse.up()
  }
  return freezes.toSorted((one, other) => one - other)[drags >> 1]!
}

/** Runs in the IDE: the longest time in which the block that is pulled shows at the same place. */
function watchBlock(milliseconds: number): Promise<number> {
  const block = document.querySelector('.blocklyDragging')
  if (!block) throw new Error('No block is pulled')
  return new Promise(done => {
    const end = performance.now() + milliseconds
    let moved = performance.now()
    let before = ''
    let longest = 0
    const look = () => {
      const now = performance.now()
      const present = block.getAttribute('transform')!
      if (present !== before) {
        longest = Math.max(longest, now - moved)
        moved = now
        before = present
      }
      if (now < end) requestAnimationFrame(look)
      else done(longest)
    }
    requestAnimationFrame(look)
  })
}
