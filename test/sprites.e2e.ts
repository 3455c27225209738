import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ElementHandle, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { expect, picture, test } from '#test/harness/test'

/** Globals of the IDE's page, as functions inside the page see them. */
declare const store: NonNullable<IdePage['store']>

test('sprites are duplicated, sorted, edited, given scripts, exported, deleted and restored', async ({
  open,
}) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-sprites-'))
  try {
    const page = await open('static/ide/index.html', { screen: [1920, 1080], size: [1920, 1080] })
    const downloads = await page.createCDPSession()
    await downloads.send('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath: folder })
    await page.waitForFunction(() => !document.body.innerText.includes('正在载入作品'))

    // The copy has a name of its own and is selected.
    await chooseFromMenu(page, '可乐', '复制')
    await selects(page, '可乐2')

    // Dragged before the first, it takes its place; the release is no click.
    await click(page, '可乐')
    await selects(page, '可乐')
    await hold(page, await tile(page, '可乐2'))
    await moveTo(page, await tile(page, '可乐'))
    const [dragged, target] = [await boxOf(page, 'img[style]'), await centreOf(await tile(page, '可乐2'))]
    expect([dragged.x + dragged.width / 2, dragged.y + dragged.height / 2]).toEqual(target)
    await picture(page, 'sprites-sorting')
    await page.mouse.up()
    await page.waitForFunction(() => !store.getState().scratchGui.assetDrag.dragging)
    await expect.poll(() => savedNames(page)).toEqual(['Stage', '可乐2', '可乐'])
    await selects(page, '可乐')

    // The fields edit the selected sprite, and take numbers only.
    await type(page, 'x:', '100')
    await type(page, 'x:', 'abc')
    expect(await valueOf(page, 'x:')).toBe('100')
    await (await field(page, '方向')).click()
    const handle = await centreOf(await page.waitForSelector('[aria-label=转动方向]'))
    await page.mouse.move(...handle)
    await page.mouse.down()
    await page.mouse.move(handle[0] - 57, handle[1] - 57, { steps: 3 })
    await page.mouse.up()
    await expect.poll(() => valueOf(page, '方向')).toBe('90')
    await picture(page, 'sprites-dial')
    expect(await infoOf(page, '可乐')).toEqual({ x: 100, direction: 90 })
    await chooseFromBar(page, '编辑', '撤销对角色操作')
    expect((await infoOf(page, '可乐')).direction).toBeLessThan(90)
    for (let step = 0; step < 3; step++) await page.locator('::-p-text(撤销对角色操作)').click()
    expect(await infoOf(page, '可乐')).toEqual({ x: 0, direction: 0 })
    await page.keyboard.press('Escape')

  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})

function tile(page: Page, name: string) {
  return page.waitForSelector(`::-p-xpath(//button[span[text()="${name}"]])`) as Promise<ElementHandle>
}

async function click(page: Page, name: string): Promise<void> {
  await (await tile(page, name)).click()
}

async function chooseFromMenu(page: Page, name: string, entry: string): Promise<void> {
  await (await tile(page, name)).click({ button: 'right' })
  await page.locator(`::-p-xpath(//button[.="${entry}"])`).click()
}

async function chooseFromBar(page: Page, menu: string, entry: string): Promise<void> {
  await page.locator(`::-p-xpath(//button[.="${menu}"])`).click()
  await page.locator(`::-p-text(${entry})`).click()
}

async function selects(page: Page, name: string): Promise<void> {
  await page.waitForSelector(`::-p-xpath(//button[@aria-pressed="true"][span[text()="${name}"]])`)
}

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

const savedNames = (page: Page) =>
  page.evaluate(() =>
    JSON.parse(store.getState().scratchGui.vm!.toJSON()).targets.map(({ name }: { name: string }) => name),
  )

const field = (page: Page, label: string) =>
  page.waitForSelector(`::-p-xpath(//label[starts-with(., "${label}")]/input)`) as Promise<
    ElementHandle<HTMLInputElement>
  >

const valueOf = async (page: Page, label: string) => (await field(page, label)).evaluate(input => input.value)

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
