/*
 * Takes the IDE's material library through failures and late arrivals. The first test makes the
 * menu, a list, an upload, a deletion and a picture fail in turn, and expects a message and a way
 * to go on each time. The second holds pictures back while the student does something else, then
 * checks which sprite they end up with. Both put upload files in a temporary folder of their own,
 * and read the result from the project itself as well as from the screen.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { pressInMenu } from '#test/harness/action-menu'
import { press, pressButton, run } from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { click, noDialog, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Globals of the IDE's page, as functions inside the page see them. */
declare const store: NonNullable<IdePage['store']>

test('the material library tells what did not come, and goes on afterwards', async ({ service, open }) => {
  const { control } = service
  const token = control.sessions.start(control.areas.account.first.id)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-materials-'))
  const page = await open(`static/ide/index.html?token=${token}`, { errorsExpected: true })
  // `typeof` keeps the check from throwing while the page has not yet defined `store`. An editing
  // target exists once a project is open.
  await page.waitForFunction(
    () => typeof store === 'object' && store.getState().scratchGui.targets.editingTarget,
  )
  await page.evaluate(() => localStorage.setItem('library_guide', 'true'))

  // Without the categories the student can still search.
  const noMenu = control.disturb('materials:menu', { status: 500 })
  await click(page, '添加')
  await sees(page, '加载失败，点击重试')
  await search(page, '恐龙')
  await sees(page, '霸王龙')
  noMenu()
  await click(page, '返回')

  // A list that does not come is asked for again.
  await click(page, '添加')
  const noPage = control.disturb(/materials$/, { cut: true })
  await click(page, '动物')
  await sees(page, '加载失败，点击重试')
  noPage()
  await click(page, '加载失败，点击重试')
  await sees(page, '小狗')
  await picture(page, 'library-animals')

  // An emptied search shows again what was there before it.
  await search(page, '没有这种东西')
  await sees(page, '没有找到您要的东西')
  await page.locator('[aria-label=清除]').click()
  await sees(page, '小狗')

  // What is chosen counts as long as it is seen. A category that is pressed twice stays unfolded.
  const confirm = (state: string) => page.waitForSelector(`::-p-xpath(//button[text()="确定"][${state}])`)
  // `confirm` waits for the confirming button in a given state. The dog makes it usable, another
  // category hides the dog and disables it, and going back enables it again without a new choice.
  await click(page, '小狗')
  await confirm('not(@disabled)')
  // If the second press folded the category again, the entry pressed next would be out of reach.
  await page.locator('::-p-xpath(//nav//button[normalize-space()="背景"])').click({ count: 2 })
  await click(page, '户外')
  await confirm('@disabled')
  await click(page, '动物')
  await confirm('not(@disabled)')

  // What is no picture is never sent, and an upload that fails can be tried again.
  const upload = async (name: string, content: string | Uint8Array) => {
    writeFileSync(join(folder, name), content)
    // The wait for the file chooser must be in place when the click opens it, so it comes first
    // and the two run together.
    const [chooser] = await Promise.all([page.waitForFileChooser(), click(page, '上传素材')])
    await chooser.accept([join(folder, name)])
  }
  // The name ends like a picture's but the content is text, so the page has to look into the file
  // to refuse it.
  await upload('假的.png', 'no picture')
  await sees(page, '素材资源太大或者文件已损坏，请重新上传素材')
  await click(page, '确定')
  expect(control.received('upload_mt')).toEqual([])
  const noUpload = control.disturb('upload_mt', { status: 500 })
  await upload('小点.png', dot)
  await sees(page, '上传失败，请重试')
  await click(page, '确定')
  noUpload()
  // The same file is chosen again on purpose. A file input that still held it would report no
  // change, and the second try would do nothing.
  await upload('小点.png', dot)
  // This handle is kept so that the check after the failed deletion looks at this very tile, not
  // at one drawn anew.
  const tile = await page.waitForSelector('[role=dialog] button[title=小点]')

  const noDelete = control.disturb(/materials\/\d+/, { status: 500 })
  await page.locator('[role=dialog] [aria-label=删除]').click()
  await click(page, '删除')
  await sees(page, '删除失败，请重试')
  await click(page, '确定')
  noDelete()
  expect(await tile!.isVisible()).toBe(true)

  // The sprite whose picture does not come is there all the same.
  const noPicture = control.disturb('/assets/', { delay: 1500, status: 500 })
  await click(page, '动物')
  await click(page, '大熊猫')
  await click(page, '确定')
  await sees(page, '正在添加素材')
  await sees(page, '素材加载失败，请检查网络')
  await click(page, '确定')
  noPicture()
  const costumes = await page.evaluate(() => {
    const { vm } = store.getState().scratchGui
    return vm!.editingTarget!.getCostumes().map(({ name }) => name)
  })
  expect(costumes).toEqual(['大熊猫1'])
  rmSync(folder, { recursive: true })
})

test('what comes late goes to the sprite that it was chosen for', async ({ service, open }) => {
  const { control } = service
  const token = control.sessions.start(control.areas.account.first.id)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-materials-'))
  const page = await open(`static/ide/index.html?token=${token}`, {
    before: page => page.evaluateOnNewDocument(() => localStorage.setItem('library_guide', 'true')),
  })
  await projectOpen(page)
  const selected = () => run(page, 'return vm.editingTarget.getName()')

  // The child makes a block until the animals have come. That is for 可乐, and the dialog stays.
  const comes = control.disturb('/assets/', { delay: Number.POSITIVE_INFINITY })
  for (const animal of ['小狗', '大熊猫']) {
    for (const button of ['添加', '动物', animal, '确定']) await click(page, button)
    await noDialog(page)
  }
  await pressButton(page, 'myBlocks', '制作新的积木')
  // The capture has to start before `comes()`, or the events of the two new sprites could be
  // missed.
  await run(page, 'Object.assign(globalThis, { told: [] }); tavoIde.startCapture(event => told.push(event))')
  comes()
  // They are in the project at once.
  const sprites = () =>
    run<Record<string, string>>(
      page,
      'return Object.fromEntries(vm.runtime.targets.slice(1).map(target => [target.getName(), target.id]))',
    )
  // Either animal may arrive first, so the names are sorted. The stage, always the first target,
  // is left out by `slice(1)`.
  await expect.poll(async () => Object.keys(await sprites()).sort()).toEqual(['可乐', '大熊猫', '小狗'])
  expect(await selected()).toBe('可乐')
  // A mirrored IDE has them under the same ids, and goes back each time.
  const told = () =>
    run(
      page,
      `return told.flatMap(({ eventType, data }) => eventType === 'addSprite' ? [JSON.parse(data.spriteJSON).objName, data.spriteId]
        : eventType === 'updateSpriteInfo' ? [data.spriteId] : [])`,
    )
  // What remains are the animals in the order of the project. For each, the mirror must hear its
  // name and id, then the id of 可乐: with ids a and c, 小狗 gives 小狗, a, c.
  const { 可乐: cola, ...animals } = await sprites()
  await expect.poll(told).toEqual(Object.entries(animals).flatMap(animal => [...animal, cola]))
  await click(page, '完成')
  const [first, last] = Object.keys(animals)
  // Only when the dialog is closed does the selection move to the newest sprite.
  await expect.poll(selected).toBe(last)
  // The definition of the new block must be in 可乐 alone, although other sprites came in while it
  // was being made.
  expect(
    await run(
      page,
      `return vm.runtime.targets.filter(({ blocks }) =>
        Object.values(blocks._blocks).some(({ opcode }) => opcode === 'procedures_definition'))
        .map(target => target.getName())`,
    ),
  ).toEqual(['可乐'])

  // A picture that takes time to read.
  await page.evaluate(() => {
    // Each picture now takes a second longer to decode, enough time to select another sprite. It
    // is a plain function because `this` has to be the image.
    const { decode } = HTMLImageElement.prototype
    HTMLImageElement.prototype.decode = async function () {
      await new Promise(done => setTimeout(done, 1000))
      return decode.call(this)
    }
  })
  writeFileSync(join(folder, '小点.png'), dot)
  await click(page, '造型')
  const [chooser] = await Promise.all([
    page.waitForFileChooser(),
    pressInMenu(page, '[aria-label=添加造型]', '上传造型'),
  ])
  await chooser.accept([join(folder, '小点.png')])
  await press(page, '可乐')
  await expect.poll(selected).toBe('可乐')
  const costumes = () =>
    run(
      page,
      'return vm.runtime.targets.slice(1).map(target => target.getCostumes().map(({ name }) => name))',
    )
  // The upload began while the last animal was selected, so 小点 belongs there, even though 可乐 was
  // selected before it was ready.
  await expect.poll(costumes).toEqual([['可乐1', '可乐2'], [`${first}1`], [`${last}1`, '小点']])
  rmSync(folder, { recursive: true })
})

/**
 * May stand below the tests that use it, since their bodies run only after the whole module has
 * been evaluated.
 */
const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * Needs the library's dialog to be open. `fill` replaces the text that is there, so one search
 * does not add to the one before.
 */
async function search(page: Page, text: string): Promise<void> {
  await page.locator('[role=dialog] input[type=text]').fill(text)
  await click(page, '搜索')
}
