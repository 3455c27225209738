/*
 * Compares how long a project with 60 drawn costumes stalls between two steps while it is being
 * saved with how long it stalls when left alone. One measurement saves to a file in the plain
 * player, the other lets the class page keep its copy. Each returns both gaps, and the default
 * export turns them into ratios with a limit of 2.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { areas } from '#service/areas'
import { startService } from '#service/core/service'
import { TestApp } from './harness/app'
import { closeSharedBrowser, dist, sharedBrowser } from './harness/browser'
import { uncoveredIde } from './harness/class-ide'
import { drawPictures, measureGaps } from './harness/heavy-project'

declare const vm: VirtualMachine

/** In class a work is saved every 20 seconds while the student plays with it, and the program must not stutter. */
export default async function saving(): Promise<{ name: string; ratio: number; limit: number }[]> {
  // The second await starts after the first has finished, so the two measurements do not compete
  // for the machine. A gap of 45 ms while saving against 30 ms alone would give 1.5.
  const [file, copy] = [await savingFile(), await keepingCopy()]
  return [
    {
      name: 'longest gap between two steps while 60 costumes are saved',
      ratio: file.saving / file.alone,
      limit: 2,
    },
    {
      name: 'longest gap between two steps while the class page keeps a project of 6 MB',
      ratio: copy.saving / copy.alone,
      limit: 2,
    },
  ]
}

async function savingFile() {
  const page = await (await sharedBrowser()).newPage()
  try {
    await page.goto('http://127.0.0.1/static/ide/player.html')
    await page.waitForFunction(() => vm.runtime.targets.length === 2)
    await page.evaluate(drawPictures, 60)
    return await page.evaluate(measureGaps, 'file')
  } finally {
    await page.close()
    // The browser is gone before `keepingCopy` starts an app of its own.
    await closeSharedBrowser()
  }
}

async function keepingCopy() {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const service = await startService({ folder, areas, pages: dist })
  const app = new TestApp(service.origin)
  try {
    await app.start()
    const main = await app.page('main')
    const { sessions, areas: controls } = service.control
    const student = controls.account.first.id
    controls.lessons.set(student, [])
    const address = `http://127.0.0.1/static/web/index.html?token=${sessions.start(student)}#/scratch`
    // The address goes in as an argument, because the function runs in the page and cannot see
    // this scope.
    await main.evaluate(local => tavomiDesktop!.send('open_scratch', 'local', '', local), address)
    const page = await app.page('class')
    const ide = await uncoveredIde(page)
    await ide.evaluate(drawPictures, 60)
    return await ide.evaluate(measureGaps, 'copy')
  } finally {
    await app.remove()
    await service.close()
    // Comes last, as the service works in this folder until it is closed.
    rmSync(folder, { recursive: true, force: true })
  }
}
