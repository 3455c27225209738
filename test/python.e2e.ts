import { spawnSync } from 'node:child_process'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { pressClose, type TestApp } from '#test/harness/app'
import { startCreating } from '#test/harness/home'
import { blackPng } from '#test/harness/png'
import { add, openWorkspace, pythonWindow, write } from '#test/harness/python'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const hour = 3_600_000

/** Waits until the output panel shows this. */
async function shows(page: Page, text: string): Promise<void> {
  await page.waitForFunction(
    wanted => document.querySelector<HTMLElement>('.output')?.innerText.includes(wanted),
    { polling: 100 },
    text,
  )
}

const shownTab = (page: Page) =>
  page.$eval('.tabs .shown', tab => `${tab.getAttribute('title')} of ${tab.parentElement!.children.length}`)

/** Processes whose command holds this text. */
function processes(text: string): number[] {
  return readdirSync('/proc')
    .filter(name => {
      try {
        return /^\d+$/.test(name) && readFileSync(`/proc/${name}/cmdline`, 'utf8').includes(text)
      } catch {
        return false
      }
    })
    .map(Number)
}

/** From the home page. No reminder of the lesson, which is hours away, comes between. */
async function openPython(app: TestApp): Promise<Page> {
  const home = await app.page('main')
  await startCreating(home, 'Python')
  return pythonWindow(app)
}

test('a child writes programs, runs them and finds everything again', async ({ service, app }) => {
  // Noon, so that the lesson is today's.
  service.control.setClockOffset(new Date().setHours(12, 0, 0, 0) - Date.now())
  const { lessons, account } = service.control.areas
  lessons.set(account.first.id, [{ startsIn: 5 * hour, title: '小猫捉迷藏' }])
  const project = join(app.folder, 'pyMaterial/Project')
  const stored = (route: string) => expect.poll(() => read(join(project, route)))
  const home = await app.page('main')
  await signIn(home, service)

  // The lesson is far away: the child stays with Python.
  let page = await openPython(app)
  await page.waitForSelector('.tabs [title="newFile.py"]')
  await app.windows('python')
  expect(await page.evaluate(() => innerWidth)).toBe(1920)
  expect(read(join(project, 'newFile.py'))).toBe('')

  // On Windows, too, the program stays as it is, and a mistake has its own line.
  await page.evaluate(() => Object.assign(tavomiDesktop!.facts, { os: 'win32' }))
  await write(page, 'n=int(input("几?")) # input()\nprint(10/n)')
  // The second press of a child who presses twice does not stop it again.
  await page.locator('.start').click({ count: 2 })
  await shows(page, '几?')
  await page.keyboard.type('5')
  await picture(page, 'python-asks')
  await page.keyboard.press('Enter')
  await shows(page, '2.0')
  await shows(page, '程序运行结束')
  await click(page, '运行')
  await shows(page, '几?')
  await page.keyboard.type('0')
  await page.keyboard.press('Enter')
  await shows(page, '除数为零\n报错位置大概出现在运行文件的2行')
  const colours = await page.$$eval('.output span', lines =>
    lines.slice(-2).map(line => getComputedStyle(line).color),
  )
  // Red, in whatever shade.
  expect(colours).toEqual(Array(2).fill(expect.stringMatching(/^rgb\(2\d\d, \d\d, \d\d\)$/)))
  await picture(page, 'python-error')

  await write(page, `while True: print(1) # ${'很'.repeat(200)}长`)
  await click(page, '运行')
  await shows(page, '1\n1\n1')
  await click(page, '暂停')
  await click(page, '运行')
  // The late end of the first run is not the end of this one.
  await expect.poll(() => processes(project).length).toBe(1)
  await shows(page, '1\n1\n1')
  await click(page, '暂停')
  await shows(page, '程序运行结束')
  expect(processes(project)).toEqual([])

  await add(page, '添加文件夹', 'lib', 'lib')
  await page.locator('aside [title="lib"]').click()
  await add(page, '添加文件', 'game', 'lib/game.py')
  await page.locator('aside [title="lib/game.py"]').click()
  await write(page, 'lives = 3')
  const chosen = mkdtempSync(join(tmpdir(), 'tavomi-chosen-'))
  mkdirSync(join(chosen, 'pictures'))
  writeFileSync(
    join(chosen, 'pictures/star.png'),
    await page.screenshot({ clip: { x: 0, y: 0, width: 400, height: 120 } }),
  )
  writeFileSync(join(chosen, 'words.txt'), Uint8Array.of(0xc4, 0xe3, 0xba, 0xc3))
  writeFileSync(join(chosen, '.pyConf'), '{"projectName":"别人的项目"}')
  await click(page, '文件')
  const chooser = page.waitForFileChooser()
  await click(page, '导入本地目录')
  await (await chooser).accept([chosen])
  await page.waitForSelector('.tabs [title="words.txt"]')
  rmSync(chosen, { recursive: true })
  await page.locator('aside [title="lib"]').click({ button: 'right' })
  await click(page, '重命名')
  await page.locator('menu input').fill('tools')
  await page.keyboard.press('Enter')
  await page.waitForSelector('aside [title="tools"]')
  await stored('tools/game.py').toBe('lives = 3')
  expect(existsSync(join(project, 'lib'))).toBe(false)
  expect(await shownTab(page)).toBe('tools/game.py of 4')

  await write(page, 'lives = 4')
  await stored('tools/game.py').toBe('lives = 4')
  await picture(page, 'python-files')
  // Their numbers do not tell which one is the browser itself.
  const browser = processes(`--user-data-dir=${join(app.folder, 'browser')}`)
  spawnSync('kill', ['-9', ...browser.map(String)])
  // The windows would come back.
  await app.quit('SIGKILL')
  // The browser may write what it keeps a minute late: then the login is gone, and the programs must not be.
  rmSync(join(app.folder, 'browser/Default/Local Storage'), { recursive: true })
  await app.start()
  await signIn(await app.page('main'), service)
  page = await openPython(app)
  await sees(page, 'lives = 4')
  expect(await shownTab(page)).toBe('tools/game.py of 4')
  expect(await page.$eval('header input', input => (input as HTMLInputElement).value)).toBe('python项目')

  await page.locator('.tabs [title="words.txt"]').click()
  await sees(page, '你好')
  await page.locator('.tabs [title="pictures/star.png"]').click()
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('.view img')?.width === 400)
  await picture(page, 'python-picture')
  await page.locator('.tabs [title="tools/game.py"]').click()
  await sees(page, 'lives = 4')
  // What was deleted by mistake comes back also after a look at another file.
  await page.locator('.code .ace_content').click()
  await page.keyboard.down('Control')
  await page.keyboard.press('a')
  await page.keyboard.up('Control')
  await page.keyboard.press('Delete')
  await page.locator('.tabs [title="words.txt"]').click()
  await sees(page, '你好')
  await page.locator('.tabs [title="tools/game.py"]').click()
  await page.locator('[title="撤销"]:enabled').click()
  await sees(page, 'lives = 4')
  // A program draws the picture anew that is shown. The list that the child has folded stays so.
  // The button has had the keyboard, which the editor takes a moment after the press.
  await page.locator('.code .ace_content').click()
  await page.waitForSelector('.code.ace_focus')
  await new Promise(done => setTimeout(done, 600))
  const black = blackPng(30, 20).toString('base64')
  await write(
    page,
    `import base64, time\ntime.sleep(1)\nopen("../pictures/star.png", "wb").write(base64.b64decode("${black}"))`,
  )
  const fold = page.locator('aside ::-p-aria([name="折叠"])')
  await fold.click()
  await click(page, '运行')
  await page.locator('.tabs [title="pictures/star.png"]').click()
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('.view img')?.width === 30)
  await shows(page, '程序运行结束')
  await page.locator('aside [title="展开"]').click()
  // Each file is seen from its start, wherever the child was in the one before.
  await page.locator('.tabs [title="tools/game.py"]').click()
  await page.locator('.code .ace_content').click()
  await page.keyboard.down('Control')
  await page.keyboard.press('End')
  await page.keyboard.up('Control')
  const column = () => page.$eval('.code .ace_scrollbar-h', bar => bar.scrollLeft)
  await expect.poll(column).toBeGreaterThan(0)
  await page.locator('.tabs [title="newFile.py"]').click()
  await sees(page, 'while True')
  await expect.poll(column).toBe(0)
  await page.locator('.tabs [title="tools/game.py"]').click()
  await write(page, 'lives = 4')
  // To look at a text does not change its encoding.
  expect(readFileSync(join(project, 'words.txt'))).toEqual(Buffer.of(0xc4, 0xe3, 0xba, 0xc3))
  await sees(page, 'lives = 4')
  await write(page, 'lives = 5')
  await pressClose(page)
  await click(page, '不保存')
  await app.windows('main')
  expect(read(join(project, 'tools/game.py'))).toBe('lives = 5')
})

test('where programs cannot run, the child is told', async ({ open, startApp }) => {
  const tools = mkdtempSync(join(tmpdir(), 'tavomi-python-'))
  const interpreter = join(tools, 'python3')
  writeFileSync(interpreter, '#!/bin/sh\n')
  chmodSync(interpreter, 0o755)
  const app = await startApp({ environment: { TAVOMI_PYTHON: interpreter } })
  const page = await openWorkspace(app)
  // The workspace by itself closes the other windows.
  await app.windows('python')
  await write(page, 'print(1)')
  rmSync(tools, { recursive: true })
  await click(page, '运行')
  await shows(page, 'python环境异常，请联系您的服务老师')
  await click(page, '运行')

  const online = await open('static/web/index.html#/editor')
  await click(online, '运行')
  await sees(online, '网页版不支持python运行！请下载客户端塔沃米优上课')
  await picture(online, 'python-online')
  await click(online, '运行')
})

function read(file: string): string | undefined {
  return existsSync(file) ? readFileSync(file, 'utf8') : undefined
}
