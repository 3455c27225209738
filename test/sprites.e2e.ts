/*
 * Drives the IDE's list of sprites in a browser: the first test takes one sprite through copying,
 * sorting, editing, export, deletion and return, the second types numbers on an on-screen keypad.
 * The steps of the first test share one page and build on each other, so the names, the order and
 * the selection that a step leaves are what the next one starts from. Input goes through mouse and
 * keyboard, while results are read from the page or, through the global `store`, from the state
 * behind it.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ElementHandle, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { downloadInto } from '#test/harness/app'
import { projectOpen } from '#test/harness/class-ide'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Globals of the IDE's page, as functions inside the page see them. */
declare const store: NonNullable<IdePage['store']>

test('sprites are duplicated, sorted, edited, given scripts, exported, deleted and restored', async ({
  open,
}) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-sprites-'))
  try {
    const page = await open('static/ide/index.html', { screen: [1920, 1080] })
    await downloadInto(page, folder)
    await projectOpen(page)

    // The copy has a name of its own and is selected.
    await chooseFromMenu(page, '可乐', '复制')
    await selects(page, '可乐2')

    // Dragged before the first, it takes its place; the release is no click.
    await click(page, '可乐')
    await selects(page, '可乐')
    await hold(page, await tile(page, '可乐2'))
    await moveTo(page, await tile(page, '可乐'))
    // The tile is looked up again after the move: the list has already sorted it into the place
    // under the pointer, so the middle of the carried picture and that of the tile must coincide.
    const [dragged, target] = [await boxOf(page, 'img[style]'), await centreOf(await tile(page, '可乐2'))]
    expect([dragged.x + dragged.width / 2, dragged.y + dragged.height / 2]).toEqual(target)
    await picture(page, 'sprites-sorting')
    await page.mouse.up()
    await expect.poll(() => savedNames(page)).toEqual(['Stage', '可乐2', '可乐'])
    await selects(page, '可乐')

    // The fields edit the selected sprite, and take numbers only.
    await type(page, 'x:', '100')
    await expect.poll(() => textIn(page, 'x:')).toBe('100')
    await type(page, 'x:', 'abc')
    expect(await textIn(page, 'x:')).toBe('100')
    await (await field(page, '方向')).click()
    const handle = await centreOf(await page.waitForSelector('[aria-label=转动方向]'))
    await page.mouse.move(...handle)
    await page.mouse.down()
    // 57 to the left and 57 up is the chord of a quarter turn on a circle with a radius of 57, so
    // a direction of 0 becomes 90.
    await page.mouse.move(handle[0] - 57, handle[1] - 57, { steps: 2 })
    await page.mouse.up()
    await expect.poll(() => textIn(page, '方向')).toBe('90')
    await picture(page, 'sprites-dial')
    expect(await infoOf(page, '可乐')).toEqual({ x: 100, direction: 90 })
    await click(page, '编辑')
    // Undone newest first: the direction goes back to 0, then x goes from 100 to 0. Had the
    // refused `abc` made a step of its own, the second undo would leave x at 100.
    await click(page, '撤销对角色操作', 'li')
    expect(await infoOf(page, '可乐')).toEqual({ x: 100, direction: 0 })
    await click(page, '撤销对角色操作', 'li')
    expect(await infoOf(page, '可乐')).toEqual({ x: 0, direction: 0 })
    await page.keyboard.press('Escape')

    // Hidden by two presses, it stays hidden.
    await page.locator('[aria-label=隐藏角色]').click({ count: 2 })
    await page.locator('[aria-label=显示角色]').click()

    // Blocks that are dropped on the other tile are copied to that sprite.
    const count = async (name: string) => (await scriptsOf(page, name)).length
    const own = await count('可乐')
    const block = await boxOf(page, '.blocklyBlockCanvas [data-id=colaFlag1] > path')
    await page.mouse.move(block.x + 30, block.y + 30)
    await page.mouse.down()
    await moveTo(page, await tile(page, '可乐2'))
    await page.waitForSelector('[class*=raised]:hover')
    await picture(page, 'sprites-blocks')
    await page.mouse.up()
    await page.waitForSelector('[class*=received]')
    expect(await count('可乐')).toBe(own)
    expect(await count('可乐2')).toBeGreaterThan(own)

    // The exported file is a sprite that can be added again.
    await chooseFromMenu(page, '可乐', '导出')
    // The list must match exactly, so a download that still has a temporary name keeps the poll
    // waiting.
    await expect.poll(() => readdirSync(folder)).toEqual(['可乐.sprite3'])
    // Arguments reach the page as JSON, so the bytes travel as base64 text and become an
    // ArrayBuffer again through a data URL.
    const file = readFileSync(join(folder, '可乐.sprite3')).toString('base64')
    await page.evaluate(async text => {
      await store
        .getState()
        .scratchGui.vm!.addSprite(await (await fetch(`data:;base64,${text}`)).arrayBuffer())
    }, file)
    await selects(page, '可乐3')

    // Deleting asks first, and has stopped the program by then; the neighbour is selected, and the sprite can come back.
    await click(page, '可乐')
    const scripts = await scriptsOf(page, '可乐')
    await (await page.waitForSelector('[aria-label=运行]'))!.click()
    await expect.poll(() => isRunning(page)).toBe(true)
    // The program is started once, before the question is first asked. 取消 must keep the sprite
    // although the program has stopped, and 删除 then leaves Stage, 可乐2 and 可乐3.
    for (const answer of ['取消', '删除']) {
      // Pressed twice, the cross does not take its question away again.
      await (await page.waitForSelector('[aria-label=删除]'))!.click({ count: 2 })
      await sees(page, '删除角色会同时将此角色中所有的积木块删除，确认删除吗？')
      await click(page, answer)
      expect(await isRunning(page)).toBe(false)
      await expect
        .poll(() => savedNames(page))
        .toEqual(['Stage', '可乐2', ...(answer === '取消' ? ['可乐'] : []), '可乐3'])
    }
    await selects(page, '可乐3')
    await click(page, '编辑')
    await click(page, '恢复删除的角色', 'li')
    await selects(page, '可乐')
    expect(await scriptsOf(page, '可乐')).toEqual(scripts)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})

test('on a tablet numbers are typed on a keypad', async ({ open }) => {
  const page = await open('static/ide/index.html', {
    screen: [1366, 1024],
    before: page =>
      page.setUserAgent({ userAgent: 'Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) Safari/604.1' }),
  })
  await projectOpen(page)
  await (await field(page, 'x:')).click()
  // The string is walked character by character, so the keys -, 1 and 2 are pressed in turn. Field
  // and sprite must have the number without Enter.
  for (const key of '-12') await click(page, key)
  expect(await textIn(page, 'x:')).toBe('-12')
  expect((await infoOf(page, '可乐')).x).toBe(-12)
  await picture(page, 'sprites-tablet-keypad')
  await (await field(page, '方向')).click()
  for (const key of ['键盘', '4', '5']) await click(page, key)
  await picture(page, 'sprites-tablet-direction')
  await expect.poll(() => infoOf(page, '可乐')).toEqual({ x: -12, direction: 45 })
})

/**
 * The text must match as a whole, so 可乐 does not find the tile of 可乐2.
 */
function tile(page: Page, name: string) {
  return page.waitForSelector(`::-p-xpath(//button[span[text()="${name}"]])`) as Promise<ElementHandle>
}

async function chooseFromMenu(page: Page, name: string, entry: string): Promise<void> {
  await (await tile(page, name)).click({ button: 'right' })
  await click(page, entry)
}

/**
 * Asserts by waiting: if the tile does not become the pressed one in time, the wait rejects and
 * the test fails.
 */
async function selects(page: Page, name: string): Promise<void> {
  await page.waitForSelector(`::-p-xpath(//button[@aria-pressed="true"][span[text()="${name}"]])`)
}

/**
 * An element that is not there or not shown has no box, and the test then stops with an error
 * instead of pressing somewhere else.
 */
async function centreOf(element: ElementHandle | null): Promise<[number, number]> {
  const { x, y, width, height } = (await element!.boundingBox())!
  return [x + width / 2, y + height / 2]
}

async function boxOf(page: Page, selector: string) {
  return (await (await page.waitForSelector(selector))!.boundingBox())!
}

async function hold(page: Page, element: ElementHandle): Promise<void> {
  await page.mouse.move(...(await centreOf(element)))
  await page.mouse.down()
}

async function moveTo(page: Page, element: ElementHandle): Promise<void> {
  await page.mouse.move(...(await centreOf(element)), { steps: 5 })
}

/**
 * Taken from the project in its serialized form, so the order is the stored one and not just that
 * of the tiles.
 */
const savedNames = (page: Page) =>
  page.evaluate(() =>
    JSON.parse(store.getState().scratchGui.vm!.toJSON()).targets.map(({ name }: { name: string }) => name),
  )

const field = (page: Page, label: string) =>
  page.waitForSelector(`::-p-xpath(//label[starts-with(., "${label}")]/input)`) as Promise<
    ElementHandle<HTMLInputElement>
  >

const textIn = async (page: Page, label: string) => (await field(page, label)).evaluate(input => input.value)

/**
 * Three clicks select the old text, so that typing replaces it, and Enter hands the number over.
 */
async function type(page: Page, label: string, text: string): Promise<void> {
  await (await field(page, label)).click({ count: 3 })
  await page.keyboard.type(text)
  await page.keyboard.press('Enter')
}

const infoOf = (page: Page, name: string) =>
  page.evaluate(wanted => {
    const { x, direction } = store.getState().scratchGui.vm!.runtime.getSpriteTargetByName(wanted)!
    return { x, direction }
  }, name)

const isRunning = (page: Page) => page.evaluate(() => store.getState().scratchGui.vm!.runtime.runningState)

/**
 * Sorted opcodes compare equal whatever the order of the blocks and their ids, and repeated ones
 * stay, so the length is the number of blocks.
 */
const scriptsOf = (page: Page, name: string) =>
  page.evaluate(wanted => {
    const { blocks } = store.getState().scratchGui.vm!.runtime.getSpriteTargetByName(wanted)!
    return Object.values(blocks._blocks)
      .map(({ opcode }) => opcode)
      .sort()
  }, name)
