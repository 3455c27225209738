import type { Frame, Page } from 'puppeteer-core'
import type { TestApp } from './app'
import { drawn, run } from './blocks'

/** The robot's IDE in the class window, with a project open. */
export async function openRobot(app: TestApp): Promise<{ window: Page; ide: Frame }> {
  const window = await app.page('class')
  await window.waitForFunction(() => location.hash.startsWith('#/rovik'))
  const ide = (await (await window.waitForSelector('#ideIframe'))!.contentFrame())!
  // Once nothing lies over it any more.
  await window.waitForFunction(
    () => document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.id === 'ideIframe',
  )
  await app.windows('class')
  return { window, ide }
}

/** Where a script inside the robot's program begins, as a place for the words of a block. */
export async function insideProgram(ide: Frame, stack: string) {
  await drawn(ide)
  return run<{ x: number; y: number }>(
    ide,
    `const { x, y } = workspace.getBlocksByType('rovik_start')[0].getInput('${stack}').connection
    const place = Blockly.utils.svgMath.wsToScreenCoordinates(workspace, new Blockly.utils.Coordinate(x, y))
    const frame = frameElement.getBoundingClientRect()
    return { x: place.x + frame.x + 12, y: place.y + frame.y + 16 }`,
  )
}
