/*
 * Drives the school's web pages and the block IDE in a browser while a test service answers them.
 * Tests prepare the state of the service first, such as lessons, works or a homework, and then
 * open an address or store a token that carries a session started there. From then on they act
 * through the texts a child sees, and compare the page with what the service has received or
 * stored. The service's control object is the shared state: a lesson that is changed there reaches
 * a page with its next load, so the change has to come before the reload.
 */
import { strFromU8, unzipSync } from 'fflate'
import type { Page } from 'puppeteer-core'
import { exerciseFrame } from '#common/review-bridge'
import type { IdePage } from '#ide/gui/page'
import { exercisePage } from '#service/lessons/exercise-page'
import { account as teacher } from '#service/teacher'
import { waitFor } from '#test/harness/app'
import { run } from '#test/harness/blocks'
import { projectOpen, uncoveredIde } from '#test/harness/class-ide'
import { hurryRounds, kept, rename } from '#test/harness/kept-projects'
import { press, save } from '#test/harness/menu-bar'
import { beginLesson, command } from '#test/harness/second-class'
import { standInForSite } from '#test/harness/secure-site'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * In milliseconds, the unit of a lesson's startsIn. A negative value lies in the past: -minute is
 * a lesson that began a minute ago, -day one that began yesterday.
 */
const minute = 60_000
const day = 24 * 60 * minute

/**
 * Exists inside the page alone. Functions given to evaluate are sent there as text, so this line
 * serves the type checker and gives the test itself no such variable.
 */
declare const tavoIde: NonNullable<IdePage['tavoIde']>

test('the school’s web site serves the class client and the block IDE whole', async ({ service, open }) => {
  for (const [path, file] of [
    ['scratch', '/scripts/'],
    ['ide/', '/ide/scripts/'],
  ] as const) {
    const page = await open('static/web/')
    await page.goto(`${service.origin}/${path}`)
    // Waits for anything inside #app, so an empty shell of a page does not pass.
    await page.waitForSelector('#app > *')
    expect(service.control.received(file).length).toBeGreaterThan(0)
  }
})

test('the page that a lesson’s reminder leads to has its files, and what follows "#"', async ({
  service,
  open,
}) => {
  const page = await open('static/web/')
  await page.goto(`${service.origin}/scratch/?mode=1#/registered?token=t`)
  await sees(page, '注册')
  // The slash after "scratch" is gone, while the query and all that follows "#" have survived the
  // change of address.
  expect(page.url()).toBe(`${service.origin}/scratch?mode=1#/registered?token=t`)
})

test('a file that fails keeps no child out of the second classroom, and its end leads somewhere', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  lessons.set(student, [{ startsIn: -60_000, title: '小猫捉迷藏', tim_rtc_sdk: true }])
  // Each page asks twice, ahead of time and in earnest.
  const file = /ClassPage.*js/
  // With two requests for each page, four failures use up two page loads. The fifth request, made
  // after 重新加载 is pressed, is the first to get the file.
  control.disturb(file, { status: 503, times: 4 })
  const page = await open('static/web/', { errorsExpected: true })
  await page.goto(`${origin}/scratch?token=${control.sessions.start(student)}`)
  await waitFor('the first page to fail', () => control.received(file).length >= 2)
  await sees(page, '页面没有加载完整')
  await picture(page, 'missing-files')
  await click(page, '重新加载')
  await beginLesson(page)
  // The new name is a change that has not been saved. Without one there would be no reason for the
  // question that 不保存 answers further down.
  await rename(await uncoveredIde(page), '小飞船')
  // The end of the class arrives as a command addressed to the child, by "u-" and the account's
  // id, and not through a click in the page.
  command(service, `u-${student}`, '下课')
  await sees(page, '恭喜你本节课一共获得了')
  expect(await page.evaluate(() => document.body.innerText)).not.toContain('去积分商城')
  await picture(page, 'second-class-over-in-a-browser')
  await page.locator('[aria-label="下课啦"] [title="关闭"]').click()
  // Collects the kinds of dialogs the browser itself opens. They are accepted as well, since an
  // open dialog would hold up the page and the test with it. The list has to stay empty, because
  // the child has already decided with 不保存.
  const questions: string[] = []
  page.on('dialog', dialog => {
    questions.push(dialog.type())
    void dialog.accept()
  })
  await click(page, '不保存')
  await click(page, '开始创作')
  expect(questions, 'asked once more by the browser').toEqual([])
})

test('the web site has an IDE of its own, which signs what it saves, and a page for what is published', async ({
  service,
  open,
}) => {
  const { account, works, storage } = service.control.areas
  const page = await open('static/web/')
  await page.goto(`${service.origin}/ide/?token=${service.control.sessions.start(account.first.id)}`)
  await projectOpen(page)
  const version = '3.37.1.470'
  // The running IDE names its version here, and the saved file is checked for the same string
  // below, so the two cannot drift apart unnoticed.
  expect(await page.evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getIdeVersion())).toBe(version)
  await page.locator('::-p-text(保存)').click()
  await sees(page, '保存成功')
  // What follows "/storage/" in the work's address is the key under which the service stores the
  // file. The file is a zip archive, and its project.json holds the version.
  const file = await storage.read(works.works[0]!.scratch_url.split('/storage/')[1]!)
  expect(JSON.parse(strFromU8(unzipSync(new Uint8Array(file!))['project.json']!)).ideVersion).toBe(version)

  // The browser asks whoever leaves the editor.
  page.on('dialog', dialog => void dialog.accept())
  await press(page.mainFrame(), '发布')
  // The tag is typed on purpose. The published page has to show the characters <b> themselves,
  // which it does only if it treats the description as text and not as markup.
  await page.locator('::-p-aria(作品介绍：)').fill('飞到<b>月亮</b>上去')
  await press(page.mainFrame(), '发布')
  await sees(page, '飞到<b>月亮</b>上去')
  await click(page, '开始')
  await sees(page, '停止')
  await picture(page, 'published-work')
  // The two ids have to differ for the address to prove anything. If they were equal, a page
  // opened with the work's id in place of the program's would pass too.
  const { id, program } = works.works[0]!
  expect([page.url(), id === program!.id]).toEqual([
    `${service.origin}/works/workDetail?id=${program!.id}`,
    false,
  ])
})

test('programs run in the last browser of Windows 7 and 8', async ({ service, open }) => {
  // Turns the browser of the test into one without the array methods that return a changed copy.
  // The function runs in every new document ahead of the page's own scripts, so it has to be
  // registered before goto, which is what the option "before" is for.
  const lacks = (page: Page) =>
    page.evaluateOnNewDocument(() => {
      // Partial makes the methods optional in the type, as TypeScript refuses to delete a property
      // that is required.
      for (const name of ['toReversed', 'toSorted', 'toSpliced', 'with'] as const)
        delete (Array.prototype as Partial<unknown[]>)[name]
    })
  const page = await open('static/web/', { before: lacks })
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  await page.goto(`${service.origin}/ide/?token=${token}`)
  await projectOpen(page)
  await page.locator('::-p-aria(运行)').click()
  // The sprite needs time to move, hence the polling. A y above 5 shows that the blocks were
  // really carried out and that the button did more than change its look.
  await expect.poll(() => run<number>(page, 'return vm.editingTarget.y')).toBeGreaterThan(5)
})

test('a work opens as it was saved last, also from an older list, and a new one begins empty', async ({
  service,
  open,
}) => {
  const { account, lessons, works } = service.control.areas
  // An empty list keeps lessons out of this test, so that nothing calls the child away from the
  // editor.
  lessons.set(account.first.id, [])
  const token = service.control.sessions.start(account.first.id)
  const client = 'static/web/index.html'
  const first = await open(`${client}?token=${token}`, { errorsExpected: true })
  await rename(await uncoveredIde(first), '小飞船')
  await save(await uncoveredIde(first))
  // Taken after the first save and kept as plain values. The second save does not change them, so
  // they can play the part of an older list below.
  const { id, scratch_url } = works.works[0]!
  await first.close()

  const page = await open('renderer/', {
    errorsExpected: true,
    // Signs the child in before the client's scripts run. The token is handed over as an argument
    // because the function cannot see the test's variables from inside the page. A blank page has
    // no host and would throw on localStorage, so it is skipped.
    before: page =>
      page.evaluateOnNewDocument(
        value => location.host && localStorage.setItem('token', JSON.stringify(value)),
        token,
      ),
  })
  await standInForSite(page, `http://127.0.0.1/${client}`)
  // Looks up the IDE's frame at each call, because the page moves between the list and the editor
  // in the meantime and an earlier frame may be gone.
  const name = async (tab = page) => (await uncoveredIde(tab)).evaluate(() => tavoIde.getProjectName())
  await click(page, '我的作品')
  await click(page, '修改')
  expect(await name()).toBe('小飞船')
  await rename(await uncoveredIde(page), '大飞船')
  await save(await uncoveredIde(page))
  await page.goBack()
  await sees(page, '大飞船')
  await click(page, '修改')
  expect(await name()).toBe('大飞船')

  // Here project_url is the address from the first save, when the work was still called 小飞船. The
  // name 大飞船 shows that the state saved last was opened and not the file in the link.
  const other = await open(`${client}?token=${token}&project_id=${id}&project_url=${scratch_url}`)
  expect(await name(other)).toBe('大飞船')
  await other.close()

  await page.goBack()
  await click(page, '主页')
  await click(page, '机器人')
  await sees(page, '请前往客户端进入')
  await click(page, '图形编程')
  // 飞船 is a part of both 小飞船 and 大飞船, so this one check rules out both names.
  expect(await name()).not.toContain('飞船')
})

test('who does a homework before a lesson is asked first, and in class there is no homework left', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, homework, lessons } = control.areas
  const student = account.first.id
  // Keeps the lesson object that the service works with, so that its start can be moved later in
  // the test.
  const [lesson] = lessons.set(student, [{ startsIn: 30 * minute, title: '小猫捉迷藏' }])
  const { scratch_url } = homework.give({ id: 42, scratch_url: `${origin}/lessons/samples/walk.sb3` })
  const page = await open('static/web/')
  const token = control.sessions.start(student)
  await page.goto(`${origin}/scratch?token=${token}&homeworkId=42&project_url=${scratch_url}`)
  await sees(page, '您即将上课，是否进入教室')
  await picture(page, 'homework-before-a-lesson-in-a-browser')
  await click(page, '取消')
  await sees(await uncoveredIde(page), '提交作业')
  // The child has declined to go to the classroom, and so no request to this path may have been
  // made on the side.
  expect(control.received('/login_tim')).toEqual([])

  // Moves the start from half an hour ahead to one minute ahead. After the reload the page no
  // longer asks, but goes to the classroom at once.
  lesson!.start = control.now() + minute
  await page.reload()
  await sees(page, '准备上课')
  // The homework has to leave the address as well, or another reload would bring it back into the
  // class.
  expect(page.url()).not.toContain('homeworkId')
  expect(await (await uncoveredIde(page)).evaluate(() => document.body.innerText)).not.toContain('提交作业')
})

test('a work that is published in the second classroom is shared from there, and the lesson goes on', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, lessons } = control.areas
  lessons.set(account.first.id, [{ startsIn: -minute, title: '小猫捉迷藏', tim_rtc_sdk: true }])
  const page = await open('static/web/')
  await page.goto(`${origin}/scratch?token=${control.sessions.start(account.first.id)}`)
  await beginLesson(page)
  const ide = await uncoveredIde(page)
  await press(ide, '发布')
  await ide.locator('::-p-aria(作品介绍：)').fill('飞到月亮上去')
  await press(ide, '发布')
  await sees(ide, '扫码分享')
  // The outer page still stands at the classroom's route. The site's own IDE goes on to the page
  // of the published work, but here that would throw the child out of the lesson.
  expect(page.url()).toContain('#/agora')
})

test('a class that is opened in a second tab goes on there, also when it is loaded anew', async ({
  service,
  open,
}) => {
  const { account, lessons, liveClass, messaging } = service.control.areas
  const student = account.first.id
  lessons.set(student, [{ startsIn: -minute, title: '小猫学走路' }])
  const address = `static/web/index.html?token=${service.control.sessions.start(student)}#/scratch`
  // Both tabs use the same address and thus the same session, which makes the second one a second
  // login of the same child.
  const enter = async () => {
    const tab = await open(address, { errorsExpected: true })
    await click(tab, '确认')
    return tab
  }
  const film = '.player video'
  const first = await enter()
  await expect.poll(() => liveClass.joins.length).toBe(1)
  // Sends the command again with every try, as one that comes before the tab listens could be
  // lost. A wait of ten seconds without a film ends in null, and waitFor then tries once more.
  await waitFor('the film', () => {
    messaging.command(teacher, `u-${student}`, { type: 'VIDEO', id: 31, name: '小猫学走路' })
    return first.waitForSelector(film, { timeout: 10_000 }).catch(() => null)
  })
  const second = await enter()
  await sees(first, '账号在其他地方登录，请关闭页面')
  // The notice alone is not enough: the film has to leave the first tab, or it would go on playing
  // behind the message.
  await first.waitForFunction(selector => !document.querySelector(selector), {}, film)
  // The teacher sends nothing more from here on. The film that appears after the reload therefore
  // comes from what the class had reached before.
  await second.reload()
  await click(second, '确认')
  await second.waitForSelector(film)
})

test('an interactive review has its exercise in a browser, too, where that lies on the page’s own host', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  const ownHost = 'http://127.0.0.1/lessons/exercise.html'
  // Prepares a lesson that is over and was attended, opens it from the list and returns its page.
  // The film pauses at second 1 for the question, and file_url decides on which host its exercise
  // lies.
  const review = async (file_url: string) => {
    const courseFields = {
      type: 11,
      videos: [{ id: 2, type: 'MAIN' as const, pauses: [{ pause_time: 1 }] }],
      questions: [{ id: 1, file_url }],
    }
    const over = { startsIn: -day, status: 1, attended: 1, finished: 1 }
    lessons.set(student, [{ ...over, title: '太空大冒险', courseFields }])
    const page = await open('renderer/', {
      // The exercise's sounds lie on the service alone.
      errorsExpected: true,
      async before(page) {
        await page.evaluateOnNewDocument(
          token => location.host && localStorage.setItem('token', JSON.stringify(token)),
          control.sessions.start(student),
        )
        // Answers the exercise's address on the page's own host with the page that the service
        // would give. The pattern names this address alone, so other requests are not held up. The
        // listener is set before Fetch.enable, so that no request waits without an answer, and the
        // protocol wants the body in base64.
        const session = await page.createCDPSession()
        session.on('Fetch.requestPaused', ({ requestId }) => {
          const body = Buffer.from(exercisePage).toString('base64')
          void session.send('Fetch.fulfillRequest', { requestId, responseCode: 200, body })
        })
        await session.send('Fetch.enable', { patterns: [{ urlPattern: ownHost }] })
      },
    })
    await click(page, '复习')
    return page
  }

  const page = await review(ownHost)
  const frame = await waitFor('the exercise', () => page.frames().find(one => one.name() === exerciseFrame))
  await page.waitForSelector(`iframe[name=${exerciseFrame}]`, { visible: true })
  // The frame is drawn smaller than it is: a press by its own measure would miss.
  for (const answer of ['y 坐标', '下一题', '越来越小', '再看一遍'])
    await frame
      .locator(`button::-p-text(${answer})`)
      .map(button => button.click())
      .wait()
  await click(page, '跳过视频')
  // Looks into the frame that was found before, so the exercise has to live on while the film
  // jumps ahead.
  await sees(frame, '陨石从天上落下来')

  const elsewhere = await review(`${origin}/lessons/exercise.html`)
  await sees(elsewhere, '这里的课堂练习，请使用电脑客户端来做哦')
  await picture(elsewhere, 'review-without-exercise')
  await click(elsewhere, '继续看视频')
  // The pause lies at second 1. A film that has passed second 2 has got over it without the
  // exercise.
  await elsewhere.waitForFunction(() => document.querySelector('video')!.currentTime > 2)
})

test('two tabs keep a work each, and what a closed one has left is not lost', async ({ service, open }) => {
  const { account, lessons, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const address = `static/web/index.html?token=${token}#/scratch`
  // Opens a tab, names its work and waits until the browser has kept it under that name. Dialogs
  // are accepted because a reload of changed work may be asked about.
  const openTab = async (name: string) => {
    const page = await open(address, { errorsExpected: true, before: hurryRounds })
    page.on('dialog', dialog => void dialog.accept())
    await rename(await uncoveredIde(page), name)
    await kept(page, { name })
    return page
  }
  // The second tab opens while the first is still there, so both keep their work side by side in
  // the same browser.
  const tabs = [await openTab('第一艘船'), await openTab('第二艘船')]
  const names = []
  for (const tab of tabs) {
    await tab.bringToFront()
    await tab.reload()
    names.push(await (await uncoveredIde(tab)).evaluate(() => tavoIde.getProjectName()))
  }
  expect(names).toEqual(['第一艘船', '第二艘船'])
  // Up to here both works are kept in the browser only. The service gets the second one after its
  // tab is closed, and the first one, whose tab is open, stays out of its list.
  expect(works.works).toEqual([])
  await tabs[1]!.close()
  await waitFor('the work of the closed tab', () => works.works.find(({ name }) => name === '第二艘船'))
  expect(works.works).toHaveLength(1)
})

test('a page that is hidden has kept what nobody had reported', async ({ service, open }) => {
  const { account, lessons } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const page = await open(`static/web/index.html?token=${token}#/scratch`)
  const ide = await uncoveredIde(page)
  // Sets the name directly at the runtime, past the input field, so that no part of the page
  // reports a change.
  await ide.evaluate(() => {
    const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
    vm!.runtime.setProjectName('路上的船')
  })
  // Makes the document claim to be hidden and sends the event that goes with it. Unlike in the
  // test with two tabs the rounds are not hurried here, so it is this event that has to bring
  // about the keeping.
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await kept(page, { name: '路上的船' })
})

test('a browser that forbids to keep anything lets a child work, and says what to allow', async ({
  service,
  open,
}) => {
  const { account, lessons, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  lessons.set(account.first.id, [{ startsIn: -60_000, title: '小猫捉迷藏' }])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, {
    errorsExpected: true,
    before: page =>
      page.evaluateOnNewDocument(() => {
        // Throws already when the property is read, as browsers do that forbid storage. A client
        // that guards only its calls of getItem would still fail.
        const get = () => {
          throw new DOMException('The request was denied.', 'SecurityError')
        }
        for (const name of ['localStorage', 'sessionStorage'])
          Object.defineProperty(globalThis, name, { get, configurable: true })
        IDBFactory.prototype.open = get
      }),
  })
  await sees(page, '请允许保存数据')
  await picture(page, 'forbidden-storage')
  await click(page, '我知道了')
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  // Such a browser forgets that it has been done, and what has been explained.
  await sees(page, '设备检测')
  lessons.set(account.first.id, [])
  await page.reload()
  await click(page, '我知道了')
  await click(page, '这里有好玩的视频课，\n跟着做，10分钟完成一个小作品！', 'p')
  await save(await uncoveredIde(page))
  // The save goes to the service and must not depend on anything the browser was to keep.
  expect(works.works).toHaveLength(1)
})
