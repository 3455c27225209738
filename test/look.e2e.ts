/*
 * Opens a project in the IDE, waits until three groups of extension blocks are registered, and
 * takes a picture of the block list at each of five categories.
 */
import { expect, picture, test } from '#test/harness/test'
test('look', async ({ service, open }) => {
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  const page = await open(`static/ide/index.html?token=${token}&project_id=5`, { size: [1280, 800], screen: [1280, 800] })
  await page.waitForFunction('window.tavoIde', { polling: 200 })
  await page.waitForFunction(() => (globalThis as any).store.getState().scratchGui.vm.runtime._blockInfo.length === 3, { polling: 100 })
  await new Promise(done => setTimeout(done, 800))
  for (const id of ['pen', 'sound', 'sensing', 'location', 'variables']) {
    // Sound and sensing are scrolled 420 and 1050 further, to show blocks below the start of their
    // category.
    await page.evaluate(id => { const t = (globalThis as any).Blockly.getMainWorkspace().getToolbox(); t.setFlyoutScrollPos(t.getCategoryPositionById(id)+(id === 'sound' ? 420 : id==='sensing' ? 1050 : 0)) }, id)
    await new Promise(done => setTimeout(done, 400))
    await picture(page, `look-${id}`)
  }
  expect(1).toBe(1)
}, 60000)
