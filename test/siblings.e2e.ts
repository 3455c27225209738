import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { Service } from '#service/core/service'
import { type TestApp, waitFor } from '#test/harness/app'
import { ideOf, uncoveredIde } from '#test/harness/class-ide'
import { startCreating } from '#test/harness/home'
import { rename } from '#test/harness/kept-projects'
import { pythonWindow, write } from '#test/harness/python'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** A brother and a sister without lessons, at one computer. */
function family({ control }: Service) {
  const { account, lessons, works } = control.areas
  const sister = { mobile: '13900000005', password: 'abcd1234', name: '小花', nickname: '花花' }
  const ids = { brother: account.first.id, sister: account.students.add(sister).id }
  for (const id of Object.values(ids)) lessons.set(id, [])
  const worksOf = (id: number) => works.works.filter(({ student }) => student === id).map(({ name }) => name)
  return { sister, ids, worksOf }
}

/** The home page beside the class windows, as a second click on the application's picture brings it. */
async function home(app: TestApp): Promise<Page> {
  await app.startAgain()
  const page = await app.page('main')
  await sees(page, '欢迎来到塔沃米优王国')
  return page
}

/** Signs out on the home page. The open window asks first, and saves its work. */
async function saveAndSignOut(app: TestApp, window: Page, pictureName?: string): Promise<Page> {
  const main = await home(app)
  await main.evaluate(() => (location.hash = '#/setting'))
  await click(main, '退出登录')
  await sees(window, '要保存现在的作品')
  if (pictureName) await picture(window, pictureName)
  await click(window, '保存并切换')
  await sees(main, '密码登录')
  await app.windows('main')
  return main
}

/** Signs in on the home page, where a student's login has ended by itself. */
async function signInAnew(app: TestApp, service: Service, ended: number) {
  const main = await home(app)
  service.control.sessions.end(ended)
  await main.evaluate(() => (location.hash = '#/myCreation'))
  await signIn(main, service)
  return main
}

const projectName = async (page: Page) =>
  (await ideOf(page)).evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getProjectName())
const studentOf = (page: Page) => page.evaluate(() => window.classInfo?.user_id)

test('who signs in after another child gets a window of their own', async ({ service, startApp }) => {
  const { sister, ids, worksOf } = family(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  let main = await app.page('main')
  await signIn(main, service)
  await startCreating(main, '图形编程')
  const brothers = await app.page('class')
  await rename(await uncoveredIde(brothers), '哥哥的船')

  // Before the login ends, the work is saved.
  main = await saveAndSignOut(app, brothers, 'sibling-signs-out')
  expect(worksOf(ids.brother)).toEqual(['哥哥的船'])

  await signIn(main, service, sister)
  await startCreating(main, '图形编程')
  const sisters = await app.page('class')
  await rename(await uncoveredIde(sisters), '妹妹的花')
  expect(await studentOf(sisters)).toBe(ids.sister)

  // Her login ends by itself, and he is the next to sign in.
  main = await signInAnew(app, service, ids.sister)
  await startCreating(main, '图形编程')
  await waitFor('her window to close', () => sisters.isClosed())
  const again = await app.page('class')
  expect([await projectName(again), await studentOf(again)]).toEqual(['我的趣味作品', ids.brother])
  await picture(again, 'sibling-window')

  // His own window stays his, and takes over the new login.
  await rename(await uncoveredIde(again), '哥哥的车')
  main = await signInAnew(app, service, ids.brother)
  await startCreating(main, '图形编程')
  await again.waitForFunction(() => !document.body.innerText.includes('请重新登录'), { polling: 200 })
  main = await saveAndSignOut(app, again)
  expect(worksOf(ids.brother)).toContain('哥哥的车')

  // What she could not save has waited for her.
  await signIn(main, service, sister)
  await startCreating(main, '图形编程')
  await expect.poll(() => worksOf(ids.sister)).toEqual(['妹妹的花'])
})

test('a Python program stays with the child who wrote it', async ({ service, startApp }) => {
  const { sister, ids, worksOf } = family(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  let main = await app.page('main')
  await signIn(main, service)
  await startCreating(main, 'Python')
  const brothers = await pythonWindow(app)
  await write(brothers, 'print("哥哥")')
  main = await saveAndSignOut(app, brothers, 'sibling-leaves-python')
  expect(worksOf(ids.brother)).toEqual(['python项目.csp'])

  await signIn(main, service, sister)
  await startCreating(main, 'Python')
  const program = await pythonWindow(app)
  expect(await program.$eval('.ace_content', content => (content as HTMLElement).innerText.trim())).toBe('')
  await write(program, 'print("妹妹")')
  await startCreating(await signInAnew(app, service, ids.sister), 'Python')
  await waitFor('her program to close', () => program.isClosed())
})
