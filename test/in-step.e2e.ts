/*
 * Lets a random hand play in one IDE while a second one beside it watches, and expects the two to
 * stay the same. The project is the default one with two sprites, a loose block, a remark and a
 * variable added, so that the hand finds something to pull at. watchEachOther sets up the page,
 * playAtRandom works in the child's frame and returns the gestures and the faults, and the last
 * gestures go into the failure message.
 */
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { CompactBlock, StoredTarget } from '#ide/vm/file/document'
import { consoleText } from '#test/harness/browser'
import { playAtRandom, withoutFrames } from '#test/harness/random-hand'
import { scriptsToPull } from '#test/harness/scripts-to-pull'
import { watchEachOther, withoutUntold } from '#test/harness/side-by-side'
import { expect, picture, test } from '#test/harness/test'

/**
 * The id is dropped because the same sprite goes into the project twice, as 小狗 and 小猫, and both
 * would carry it.
 */
const [stage, { id: _, ...sprite }] = defaultProjectDocument.targets as [StoredTarget, StoredTarget]
const loose = { score: [12, '分数', 'score', 40, 300] as CompactBlock }
const remark = { blockId: 'score', x: 200, y: 300, width: 200, height: 100, minimized: false, text: '看这里' }
const project = {
  ...defaultProjectDocument,
  targets: [
    { ...stage, variables: { score: ['分数', 0] } },
    {
      ...sprite,
      name: '小狗',
      blocks: { ...sprite.blocks, ...scriptsToPull, ...loose },
      comments: { remark },
    },
    { ...sprite, name: '小猫' },
  ],
}

/** Other seeds, and more time, find more faults. */
const { SEED = 1, SECONDS = 20 } = process.env

// The limit is 15 minutes, so SECONDS can be raised far beyond 20 before the test is cut off.
test('a watching IDE shows and has what the child has, whatever a hand does', { timeout: 900_000 }, async ({
  service,
  open,
}) => {
  const file = service.control.areas.assets.put('dogs.sb3', JSON.stringify(project))
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  const page = await open('test/pages/index.html', {
    screen: [1920, 1080],
    size: [2560, 800],
    before: withoutFrames,
  })
  const warnings: string[] = []
  page.on('console', message => {
    if (message.type() === 'warn') warnings.push(consoleText(message))
  })
  await page.evaluate(`globalThis.withoutUntold = ${withoutUntold}`)
  await page.evaluate(
    watchEachOther,
    `static/ide/index.html?token=${token}&projectId=${service.origin}${file}`,
  )
  await page.emulateCPUThrottling(4)
  const child = page.frames().find(frame => frame.url().includes('/ide/'))!
  const { gestures, faults } = await playAtRandom(child, Number(SEED), Number(SECONDS), true)
  // A failing expect ends the test, so the distinct warnings, the last 40 entries of told and the
  // picture have to come before it.
  if (faults.length) {
    console.log([...new Set(warnings)].join('\n'))
    console.log(await page.evaluate('told.slice(-40).join("\\n").slice(-30000)'))
    await picture(page, 'in-step')
  }
  expect(faults, `after ${gestures.length} gestures: ${gestures.slice(-14).join(' | ')}`).toEqual([])
})
