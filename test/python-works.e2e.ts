/*
 * Drives the Python window against a test service whose works and stored files the tests can read
 * and change directly. A save packs the project folder into an archive, uploads it and records its
 * address as the work's scratch_url, so the tests follow a program from the editor to the disk,
 * the storage and the list of works. They also delay or break answers of the service to catch the
 * moments in between: an upload under way, a download cut short, a page loaded without its data.
 * Each test signs in first and gives its students an empty list of lessons.
 */
import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import type { Page } from 'puppeteer-core'
import { pressClose, reload } from '#test/harness/app'
import { startCreating } from '#test/harness/home'
import { add, pythonWindow, write } from '#test/harness/python'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const title = (page: Page) => page.$eval('header input', input => (input as HTMLInputElement).value)
const tabs = (page: Page) => page.$$eval('.tabs li', all => all.map(tab => tab.title))

/**
 * The name must be on the page of the list that is shown, as this doesn't turn pages. It returns
 * once the replacement is confirmed, before the work has loaded, so the caller has to wait for the
 * outcome.
 */
async function chooseWork(page: Page, name: string): Promise<void> {
  await click(page, '文件')
  await click(page, '从作品中心打开')
  await page.locator(`[role=dialog] [title="${name}"]`).click()
  await sees(page, '确定替换当前项目文件吗？')
  await click(page, '确定')
}

test('Python works are saved, opened again and handed in', async ({ service, app }) => {
  const { control } = service
  const { lessons, account, works, storage, homework, stars } = control.areas
  const student = account.first.id
  lessons.set(student, [])
  // Thirteen here and the one saved below make fourteen: twelve on the first page of the list and
  // two on the second.
  const older = Array.from({ length: 13 }, (_, index) => ({
    id: 100 + index,
    student,
    name: `作品${index}.csp`,
    type: 'NORMAL' as const,
    status: 'DRAFT' as const,
    project_subordinate: 1,
    scratch_url: `${service.origin}/storage/python/old.csp`,
    create_time: '2026-03-04T10:00:00.000Z',
    description: '',
    operation_guide: '',
    relation_id: null,
    cover_url: '',
    updated: 0,
    program: null,
  }))
  works.works.push(...older)
  // Level 0 stores the text without compressing it. Two hundred thousand equal letters would
  // otherwise shrink so far that the break after 2000 below might come too late to cut the
  // download.
  await storage.write(
    'python/old.csp',
    Buffer.from(zipSync({ 'old.py': strToU8('x'.repeat(200_000)) }, { level: 0 })),
  )

  const project = join(app.folder, 'pyMaterial/Project')
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, 'Python')
  let page = await pythonWindow(app)
  await write(page, 'import maze')
  await add(page, '添加文件夹', 'lib', 'lib')
  // The chosen folder receives the next file, which is why "maze" becomes lib/maze.py.
  await page.locator('aside [title="lib"]').click()
  await add(page, '添加文件', 'maze', 'lib/maze.py')
  await page.waitForSelector('.tabs .shown[title="lib/maze.py"]')
  await page.locator('header input').fill('迷宫')
  // The upload is held until slow() is called, so the message and the picture don't depend on how
  // fast the machine is.
  const slow = control.disturb(/\/storage$/, { delay: Number.POSITIVE_INFINITY })
  await click(page, '保存')
  await sees(page, '上传中，请稍后')
  await picture(page, 'python-saving')
  slow()
  await sees(page, '保存成功')
  // The child types on where it was.
  expect(await page.$('header input:focus')).not.toBeNull()
  // The newest work stands first, although thirteen were there before it.
  const saved = works.works[0]!
  expect(saved).toMatchObject({ name: '迷宫.csp', type: 'NORMAL', status: 'DRAFT', project_subordinate: 1 })
  // The storage is asked by key, not by address: /storage/python/a.csp becomes python/a.csp.
  const files = unzipSync((await storage.read(new URL(saved.scratch_url).pathname.replace('/storage/', '')))!)
  // Entries for folders end in a slash and are left out, so only the files have to match.
  expect(
    Object.keys(files)
      .filter(name => !name.endsWith('/'))
      .toSorted(),
  ).toEqual(['Project/.pyConf', 'Project/lib/maze.py', 'Project/newFile.py'])
  expect(strFromU8(files['Project/newFile.py']!)).toBe('import maze')

  await click(page, '文件')
  await click(page, '保存在本地')
  const copy = await page.waitForFunction(
    () => /下载完成，文件在：(.+\.csp)/.exec(document.body.innerText)?.[1],
  )
  const copied = String(await copy.jsonValue())
  expect(Object.keys(unzipSync(readFileSync(copied)))).toContain('Project/lib/maze.py')
  rmSync(copied)

  await click(page, '文件')
  await click(page, '新建')
  await click(page, '确定')
  await page.waitForFunction(() => document.querySelectorAll('.tabs li').length === 1)
  expect([await tabs(page), await title(page)]).toEqual([['newFile.py'], 'python项目'])
  expect(readFileSync(join(project, 'newFile.py'), 'utf8')).toBe('')

  await click(page, '文件')
  await click(page, '从作品中心打开')
  await page.waitForFunction(() => document.querySelectorAll('.works button').length === 12)
  await picture(page, 'python-works')
  await click(page, '2')
  await page.waitForFunction(() => document.querySelectorAll('.works button').length === 2)
  // The work that was just saved is on the first page, so the list has to be turned back before it
  // can be chosen.
  await click(page, '1')
  await page.locator('[role=dialog] [title="迷宫.csp"]').click()
  await click(page, '确定')
  await page.waitForSelector('.tabs [title="lib/maze.py"]')
  expect(await title(page)).toBe('迷宫')
  const opened = await tabs(page)
  expect(opened.toSorted()).toEqual(['lib/maze.py', 'newFile.py'])

  // A download that breaks off must leave the open project as it was: the tabs, the title and the
  // folder on the disk are compared with their state before.
  const broken = control.disturb('/storage/python/old.csp', { breakAfter: 2000 })
  await chooseWork(page, '作品1.csp')
  await sees(page, '加载python素材文件失败，请退出重试')
  broken()
  expect([await tabs(page), await title(page)]).toEqual([opened, '迷宫'])
  expect(readdirSync(project).toSorted()).toEqual(['.pyConf', 'lib', 'newFile.py'])
  await pressClose(page)
  await click(page, '不保存')
  await app.windows('main')

  homework.give({
    id: 5,
    name: '走出迷宫',
    description: '帮小猫找到出口',
    op_intro: '1. 打开项目\n2. 让小猫走到出口',
    prompt: `${service.origin}/works/python.svg`,
    scratch_url: '',
  })
  // The picture's address fails twice. naturalWidth stays 0 until an image has loaded, so the wait
  // for it below passes only if the page asks again.
  control.disturb('/works/python.svg', { status: 500, times: 2 })
  // The function runs in the main window and can't see the test's variables, so the address of the
  // saved work is handed in. The parameters stand both before and after the hash, and the homework
  // starts from the child's own maze project.
  await (await app.page('main')).evaluate(address => {
    const params = `homeworkId=5&project_url=${address}`
    const token = JSON.parse(localStorage.getItem('token')!)
    const page = new URL(
      `../static/web/index.html?token=${token}&${params}#/pythonClass?${params}`,
      location.href,
    )
    tavomiDesktop!.send('open_python', 'local', '', page.href)
  }, saved.scratch_url)
  page = await pythonWindow(app)
  await sees(page, '帮小猫找到出口')
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('article img')?.naturalWidth)
  await page.locator('.tabs [title="newFile.py"]').click()
  await sees(page, 'import maze')
  await write(page, 'print("出口")')
  await picture(page, 'python-homework')
  // The new line has not been saved as a work yet, and it must still be there after the page has
  // loaded again.
  await reload(page)
  await sees(page, 'print("出口")')

  await click(page, '提交作业')
  await sees(page, '提交家庭作业成功')
  await sees(page, '作业通过之后还会获得额外米优星奖励哦！')
  await page.waitForFunction(() => /×\s*2/.test(document.body.innerText))
  await picture(page, 'python-reward')
  await page.locator('[role=alertdialog] [title="关闭"]').click()
  const [handedIn] = works.works
  expect(handedIn).toMatchObject({
    name: '走出迷宫.csp',
    type: 'HOMEWORK',
    status: 'SUBMITTED',
    homework_id: 5,
  })
  const count = works.works.length
  expect(stars[student]!.all).toBe(2)
  // The second message has the same words as the first. Without this wait, one still on the screen
  // could pass for the new one.
  await page.waitForFunction(() => !document.querySelector('.toast'))
  await click(page, '提交作业')
  await sees(page, '提交家庭作业成功')
  // Handing in again replaces the file of the same work: the count and the id stay, and only the
  // address is new.
  expect(works.works).toHaveLength(count)
  expect(works.works[0]!.id).toBe(handedIn!.id)
  expect(works.works[0]!.scratch_url).not.toBe(handedIn!.scratch_url)
  await click(page, '保存')
  await sees(page, '保存成功')
  expect(works.works[0]).toMatchObject({ id: handedIn!.id, status: 'SUBMITTED' })

  await pressClose(page)
  await click(page, '保存', '[role=alertdialog] button')
  await app.windows('main')
  expect(works.works).toHaveLength(count)
  // Saved once as a maze, handed in twice, saved once more and saved on closing: 1 + 2 + 1 + 1 =
  // 5. The stars stay at 2, so the second time earned nothing more.
  expect(control.received('/works/saved')).toHaveLength(5)
  expect(stars[student]!.all).toBe(2)
})

test('what one child has not saved is not the next one’s', async ({ service, startApp }) => {
  const app = await startApp({ errorsExpected: true })
  const { account, lessons, works } = service.control.areas
  const sister = { mobile: '13900000005', password: 'abcd1234', name: '小花' }
  for (const student of [account.first.id, account.students.add(sister).id]) lessons.set(student, [])
  const openPython = async () => {
    await startCreating(await app.page('main'), 'Python')
    return pythonWindow(app)
  }
  const signOut = async () => {
    // Nobody is asked whether to save.
    await app.restart()
    const home = await app.page('main')
    await sees(home, '欢迎来到塔沃米优王国')
    await home.evaluate(() => (location.hash = '#/setting'))
    await click(home, '退出登录')
    return home
  }
  await signIn(await app.page('main'), service)
  const program = await openPython()
  await write(program, 'print("哥哥")')
  const file = join(app.folder, 'pyMaterial/Project/newFile.py')
  // The text has to be on the disk before the page loads anew, since the editor that holds it goes
  // away then.
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('哥哥')
  // Loaded anew while the service is away, the page has no editor that could save anything.
  const away = service.control.disturb('study_schedules:current', { status: 500 })
  await program.evaluate(() => location.reload())
  await sees(program, '请重新连接')
  await pressClose(program)
  await expect.poll(() => program.isClosed()).toBe(true)
  away()
  await signIn(await signOut(), service, sister)
  const page = await openPython()
  expect(await page.$eval('.ace_content', content => (content as HTMLElement).innerText.trim())).toBe('')
  await signIn(await signOut(), service)
  await openPython()
  // The array must match in length too, so there is exactly one work: the brother's program was
  // kept for him, and nothing was saved in his sister's name.
  await expect.poll(() => works.works).toMatchObject([{ student: account.first.id }])
})

test('a work opens as it was saved last, and two computers replace nothing of each other’s', async ({
  service,
  app,
}) => {
  const { control } = service
  const { account, lessons, storage, works } = control.areas
  lessons.set(account.first.id, [])
  // Puts a program into the storage as a plain file and returns the address that a work can point
  // to.
  const put = async (name: string, text: string) => {
    await storage.write(`python/${name}.py`, Buffer.from(text))
    return `${service.origin}/storage/python/${name}.py`
  }
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, 'Python')
  let page = await pythonWindow(app)
  await click(page, '保存')
  await sees(page, '保存成功')
  const [work] = works.works
  const older = await put('179896320000000001', 'print("昨天")')
  work!.scratch_url = await put('179896320000000002', 'print("今天")')
  await pressClose(page)
  await click(page, '不保存')
  // The window gets the older address together with the work's id. It has to show what the work
  // points to now, not what the address says.
  await (await app.page('main')).evaluate(params => {
    const token = JSON.parse(localStorage.getItem('token')!)
    const address = `../static/web/index.html?token=${token}&${params}#/pythonClass?${params}`
    tavomiDesktop!.send('open_python', 'local', '', new URL(address, location.href).href)
  }, `project_id=${work!.id}&project_url=${older}`)
  page = await pythonWindow(app)
  await sees(page, 'print("今天")')
  const save = async () => {
    await page.waitForFunction(() => !document.querySelector('.toast'))
    await click(page, '保存')
    await sees(page, '保存成功')
  }
  // Nobody else has changed the work since it was opened, so this save goes into the same one.
  await save()
  expect(works.works).toHaveLength(1)
  const elsewhere = await put('179896320000000003', 'print("别的电脑")')
  works.works[0]!.scratch_url = elsewhere
  // The work now points to a file from elsewhere, so this save makes a second work. The next one
  // goes into that second work, which leaves two in the list and the other computer's address
  // untouched.
  await save()
  await save()
  expect(works.works).toHaveLength(2)
  expect(works.works.find(({ id }) => id === work!.id)!.scratch_url).toBe(elsewhere)

  // What is on its way when the child closes the window is sent once.
  const arrives = control.disturb(/\/storage$/, { delay: Number.POSITIVE_INFINITY })
  await click(page, '保存')
  await sees(page, '上传中，请稍后')
  await pressClose(page)
  await sees(page, '作品保存中')
  arrives()
  await click(page, '保存', '[role=alertdialog] button')
  await app.windows('main')
  // One save before the window was opened again, one into the same work, two after the change
  // elsewhere and the one held back make five. Pressing save in the closing question adds none.
  expect(control.received('/works/saved')).toHaveLength(5)
})

test('the window that opens Python last has the project alone', async ({ service, app }) => {
  const { control } = service
  const { account, lessons, storage, works } = control.areas
  lessons.set(account.first.id, [])
  await storage.write('python/boat.py', Buffer.from('print("船")'))
  await signIn(await app.page('main'), service)
  await startCreating(await app.page('main'), 'Python')
  const older = await pythonWindow(app)
  await app.startAgain()
  const home = await app.page('main')
  await write(older, 'print("我的")')
  const arrives = control.disturb(/\/storage$/, { delay: Number.POSITIVE_INFINITY })
  await click(older, '保存')
  await sees(older, '上传中，请稍后')
  // This text comes after the upload has begun, so that upload carries only the shorter one.
  await write(older, 'print("我的游戏")')
  const address = new URL(older.url())
  address.search += `&project_url=${service.origin}/storage/python/boat.py`
  // The address is that of the Python page with another project added, though the message is
  // open_scratch. The program then appears in the window "class".
  await home.evaluate(to => tavomiDesktop!.send('open_scratch', 'local', '', to), address.href)
  // Its upload has 15 s.
  await sees(older, '作品保存中')
  // What is typed there now goes nowhere.
  await older.keyboard.type('1')
  arrives()
  await sees(await app.page('class'), 'print("船")')
  await app.windows('class')
  await expect.poll(() => works.works.length).toBe(2)
  // Both texts must have arrived, the one under way and the one typed after it. They are sorted
  // because their order in the list doesn't matter here.
  const texts = works.works.map(async ({ scratch_url }) => {
    const files = unzipSync(new Uint8Array(await (await fetch(scratch_url)).arrayBuffer()))
    return strFromU8(files['Project/newFile.py']!)
  })
  expect((await Promise.all(texts)).toSorted()).toEqual(['print("我的")', 'print("我的游戏")'])
  // Nothing of the older project is left in the folder, and the opened boat.py stands there under
  // the project's default title.
  expect(readdirSync(join(app.folder, 'pyMaterial/Project')).toSorted()).toEqual(['.pyConf', 'python项目.py'])
})
