import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import type { Page } from 'puppeteer-core'
import { asPythonLesson, pythonHomework } from '#service/lessons/python-lesson'
import { account as teacher } from '#service/teacher'
import { pressClose, reload, waitFor } from '#test/harness/app'
import { takePart } from '#test/harness/class-people'
import { homeReady } from '#test/harness/home'
import { hurryFilms } from '#test/harness/hurry'
import { write } from '#test/harness/python'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Writes a program; the chat must not lie over the editor. */
async function program(page: Page, text: string): Promise<void> {
  await waitFor('the editor', async () => {
    // On a busy computer it opens late.
    if (await page.$('aside.shown')) await page.locator('aside.shown [title="收起"]').click()
    return page.evaluate(() => document.elementFromPoint(innerWidth - 200, 250)?.closest('.code') !== null)
  })
  await write(page, text)
}

/** The cards of the lesson's tasks that are done, from 1. */
async function done(page: Page): Promise<string[]> {
  return page.$$eval('aside .done', marks =>
    marks.map(mark => mark.closest('li')!.querySelector('i')!.textContent!),
  )
}

/** Runs in the class page: whether the beginners' tour shows the whole button. */
function lightsRunButton(): boolean {
  const light = document.querySelector('.guide > i')!.getBoundingClientRect()
  const button = document.querySelector('button.start')!.getBoundingClientRect()
  return light.left <= button.left && light.right >= button.right
}

const opened = (page: Page, file: string) => page.waitForSelector(`.tabs .shown[title="${file}"]`)

async function startNew(page: Page): Promise<void> {
  await click(page, '文件')
  await click(page, '新建')
  await click(page, '确定')
  await opened(page, 'newFile.py')
}

test('a Python lesson runs as a class, and its tasks and homework reach the teacher', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, homework, lessons, messaging, works } = control.areas
  const student = account.first.id
  const tell = (record: object) =>
    messaging.command(teacher, `u-${student}`, { ...record, sequenceNumber: control.now() })
  const handedIn = () =>
    messaging
      .records<{ type: string; name: string; project_url: string; workType?: string }>(teacher)
      .filter(({ type }) => type === 'HOMEWORK')

  const title = '帮小猫走迷宫'
  const course = asPythonLesson({
    id: 31,
    title,
    type: 12,
    videos: [{ id: 31, type: 'MAIN', name: title }],
  })
  const [hello, maze] = course.python_sample_pythons!
  course.questions!.push({ id: 77, location: 'MAIN', type: 'FREESTYLE', content: { sample_id: maze!.id } })
  const task = homework.give({ ...pythonHomework, id: 42, course: course.id })
  const [lesson] = lessons.set(student, [{ startsIn: -60_000, courseFields: course }])
  const app = await startApp({ newComputer: true, screen: [1280, 800] })
  const project = join(app.folder, 'pyMaterial/Project')
  const main = await app.page('main')
  await main.evaluate(() => localStorage.setItem('firstCheckDevice', '1'))
  await signIn(main, service)
  await sees(main, '开课提醒')
  await main.locator('[role=dialog] [title="关闭"]').click()
  // The child has put the portal's check off, and the class finds good devices.
  await main.evaluate(
    key => {
      localStorage.removeItem('firstCheckDevice')
      localStorage.setItem('firstCheckDeviceInClass', '1')
      localStorage.setItem('classId', key)
    },
    `${Math.floor(lesson!.start / 1000) * 1000}${course.id}`,
  )
  await click(main, '上课')
  const page = await app.page('python')
  await hurryFilms(page)
  await takePart(page, service)
  expect(lesson!.attended).toBeGreaterThan(0)
  for (const [index, part] of ['目录和任务', '点“运行”', '能看到老师', '聊天收起来了'].entries()) {
    await sees(page, part)
    if (part === '点“运行”') expect(await page.evaluate(lightsRunButton)).toBe(true)
    await picture(page, `python-guide-${index + 1}`)
    await page.locator('.guide').click()
  }
  await page.waitForFunction(() => localStorage.getItem('beginnerGuide'))

  // A project of the teacher's, then a task that is handed in.
  tell({ type: 'SAMPLES', ...hello, project_url: service.origin + hello!.project_url })
  await opened(page, 'hello.py')
  // What the child has made of it, and not saved, is not lost to the next one.
  await program(page, 'print("我自己写的")')
  tell({ type: 'MAIN_QUESTION', id: 77 })
  await opened(page, 'maze.py')
  const kept = { type: 'NORMAL', status: 'DRAFT' }
  await expect.poll(() => works.works).toMatchObject([kept])
  const archive = await (await fetch(works.works[0]!.scratch_url)).arrayBuffer()
  const files = unzipSync(new Uint8Array(archive))
  expect(strFromU8(files['Project/hello.py']!)).toBe('print("我自己写的")')
  await sees(page, '小猫要从左上角走到星星那里。')
  // The child has begun something else, and the teacher sends the task again.
  await startNew(page)
  await page.waitForSelector('.code.ace_focus')
  tell({ type: 'MAIN_QUESTION', id: 77 })
  await opened(page, 'maze.py')
  // What the child is still typing was not meant for it.
  expect(await page.$('.code.ace_focus')).toBeNull()
  const start = readFileSync(join(project, 'maze.py'), 'utf8')
  // Something else takes its place; to go back to the task by "重做" throws only the task's own changes away.
  await startNew(page)
  await program(page, 'print("别的作品")')
  await click(page, '重做')
  await click(page, '确定')
  await opened(page, 'maze.py')
  await expect.poll(() => works.works.length).toBe(2)
  const [other] = works.works.splice(0, 1)
  expect(other).toMatchObject(kept)
  await program(page, 'print("重做没有留下")')
  await click(page, '重做')
  await click(page, '确定')
  await sees(page, '右右下')
  // The task that the child has come back to goes on after a reload.
  await program(page, `# 回来了\n${start}`)
  await reload(page)
  await takePart(page, service)
  await sees(page, '# 回来了')
  expect(works.works).toHaveLength(1)
  await program(page, start.replace('右右下', '右右下下右右下'))
  await click(page, '运行')
  await sees(page, '程序运行结束')
  await picture(page, 'python-class-task')
  // The teacher hears of it also when the service refuses at first.
  control.disturb('/inclass/student/batchSendMsg', { status: 500, times: 2 })
  await click(page, '提交')
  await expect.poll(handedIn).toMatchObject([{ name: '迷宫', project_url: expect.stringContaining('.csp') }])
  expect(works.works).toMatchObject([
    { type: 'COURSE_SUBMIT', status: 'SUBMITTED', scratch_url: handedIn()[0]!.project_url },
    kept,
  ])
  tell({ type: 'CHECK_WORK', value: 3 })
  await sees(page, '作品通过啦')
  await click(page, '继续上课', 'button:enabled')
  await page.locator('aside .back').click()
  await expect.poll(() => done(page)).toEqual(['2'])
  await picture(page, 'python-class-passed')

  // The lesson's video stops at its tasks.
  tell({ ...course.videos![0], type: 'VIDEO' })
  // It has the keyboard until it makes way for them. One that is hidden already would keep it.
  await page.waitForFunction(() => {
    const film = document.querySelector<HTMLVideoElement>('.player video')
    if (!film?.currentTime || !film.checkVisibility()) return false
    film.focus()
    return true
  })
  await picture(page, 'python-class-video')
  for (const file of ['hello.py', 'maze.py', 'guess.py']) {
    await opened(page, file)
    await page.waitForFunction(() => document.activeElement?.tagName !== 'VIDEO')
    const before = handedIn().length
    await click(page, '提交')
    await expect.poll(() => handedIn().length).toBe(before + 1)
    // The second press of a double one, when the first has been answered already.
    const again = (button: Element) =>
      button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }))
    await page.$eval('.hand-in:enabled', again)
    tell({ type: 'CHECK_WORK', value: 3 })
    await click(page, '继续上课', 'button:enabled')
  }
  expect(handedIn()).toHaveLength(4)
  await sees(page, '观看结束')
  await page.locator('aside .back').click()
  await expect.poll(() => done(page)).toEqual(['1', '2', '3'])
  await picture(page, 'python-class-ended')

  // What is to be done after class.
  tell({ type: 'SAMPLES', workType: 'afterHomeWork', id: task.id, name: task.name })
  await opened(page, 'lock.py')
  await sees(page, '给密码锁装上警报')
  await page.waitForFunction(
    name => document.querySelector<HTMLInputElement>('header input')?.value === name,
    {},
    task.name,
  )
  await picture(page, 'python-class-homework')
  await program(page, 'print("门开了")')
  await click(page, '提交作业')
  await sees(page, '提交家庭作业成功')
  await expect.poll(() => handedIn().at(-1)).toMatchObject({ workType: 'afterHomeWork' })
  await page.locator('[role=alertdialog] [title="关闭"]').click()
  const [homeworkWork] = works.works
  expect(homeworkWork).toMatchObject({ type: 'HOMEWORK', status: 'SUBMITTED', homework_id: task.id })
  const firstFile = homeworkWork!.scratch_url
  tell({ type: 'CHECK_WORK', workType: 'afterHomeWork', value: 3 })
  await expect.poll(() => works.works[0]!.scratch_url).not.toBe(firstFile)
  expect(works.works[0]!.id).toBe(homeworkWork!.id)
  await click(page, '继续上课', 'button:enabled')
  await sees(page, '本课目标')
  expect(await page.$eval('header', header => header.innerText)).not.toContain('提交作业')
  await picture(page, 'python-class-goes-on')
  // The chat is open, and nothing of the workspace lies below it.
  const isFree = await page.$eval('[title=切换]', button => {
    const { x, y, width, height } = button.getBoundingClientRect()
    return button.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })
  expect(isFree).toBe(true)
  expect(await page.$eval('.code', code => code.clientWidth)).toBeGreaterThan(430)
  await page.locator('.themes > button').click()
  await click(page, '时光编码')

  // A program that asks for something hears the child again once the praise is over.
  await program(page, 'print("共" + input("几只猫?"))')
  await click(page, '运行')
  await page.waitForSelector('.output input:focus')
  tell({ type: 'CHECK_WORK', value: 3 })
  await click(page, '继续上课', 'button:enabled')
  await page.waitForSelector('.output input:focus')
  await page.keyboard.type('5')
  await page.keyboard.press('Enter')
  await sees(page, '共5')

  // Nothing that was typed is lost, neither by a refresh nor by closing the window.
  await program(page, 'print("第一行")')
  await click(page, '刷新')
  await Promise.all([page.waitForNavigation(), click(page, '确认')])
  await takePart(page, service)
  await sees(page, '第一行')
  await picture(page, 'python-class-again')
  expect(await page.$('.guide')).toBeNull()
  await program(page, 'print("第二行")')
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await click(page, '确定')
  await app.windows('main')
  expect(readFileSync(join(project, 'lock.py'), 'utf8')).toBe('print("第二行")')
  // The two refusals.
  expect(app.errors.splice(0).filter(error => !error.includes('batchSendMsg'))).toEqual([])
})

test('a homework is handed in although the child leaves meanwhile, and is loaded where another work was opened', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, homework, lessons, messaging, storage, works } = control.areas
  const student = account.first.id
  const course = asPythonLesson({ id: 31, title: '帮小猫走迷宫', type: 12, videos: [] })
  const task = homework.give({ ...pythonHomework, id: 42, course: course.id })
  lessons.set(student, [{ startsIn: -60_000, courseFields: course }])
  await storage.write('python/boat.py', Buffer.from('print("船")'))
  const app = await startApp({ screen: [1280, 800] })
  await signIn(await app.page('main'), service)
  const enter = async (params = '') => {
    const main = await app.page('main')
    await homeReady(main)
    await main.evaluate(params => {
      const token = JSON.parse(localStorage.getItem('token')!)
      const address = `../static/web/index.html?token=${token}${params}#/pythonClass?${params}`
      tavomiDesktop!.send('open_python', 'local', '', new URL(address, location.href).href, false)
    }, params)
    const page = await app.page('python')
    await takePart(page, service)
    return page
  }
  const page = await enter()
  const sendHomework = () =>
    messaging.command(teacher, `u-${student}`, {
      type: 'SAMPLES',
      workType: 'afterHomeWork',
      id: task.id,
      name: task.name,
      sequenceNumber: control.now(),
    })
  sendHomework()
  await opened(page, 'lock.py')
  await program(page, 'print("门开了")')
  // For a classmate, perhaps: who is at it goes on.
  const briefs = control.received(`/homeworks/${task.id}`).length
  sendHomework()
  await expect.poll(() => control.received(`/homeworks/${task.id}`).length).toBeGreaterThan(briefs)
  await sees(page, 'print("门开了")')
  const arrives = control.disturb(/\/storage$/, { delay: Number.POSITIVE_INFINITY })
  await click(page, '提交作业')
  await sees(page, '上传中，请稍后')
  await pressClose(page)
  await sees(page, '作品保存中')
  arrives()
  await click(page, '确定')
  await app.windows('main')
  expect(works.works).toMatchObject([{ type: 'HOMEWORK', status: 'SUBMITTED' }])

  const again = await enter(`&project_url=${service.origin}/storage/python/boat.py`)
  await opened(again, 'lock.py')
})

test('until the lesson begins, the time that is left stands in the bar and covers nothing', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  lessons.set(account.first.id, [{ startsIn: 600_000, title: '帮小猫走迷宫' }])
  const page = await open(
    `static/web/index.html?token=${control.sessions.start(account.first.id)}#/pythonClass`,
  )
  await sees(page, '离上课还有')
  expect(await page.$eval('.python header', bar => bar.innerText)).toContain('离上课还有')
})
