/*
 * Takes a child through round tables in one lesson: invitation, talk, a raised hand, a change of
 * the middle seat, leaving, a refusal and a reload. The child's app is the page under test, and
 * two helper pages play the teacher and the classmates. Seats are read from the page, pictures and
 * voices from its media elements and from the helper pages, and messages from the service's
 * records. Later steps depend on who has entered or left before.
 */
import type { Page } from 'puppeteer-core'
import type { RoomEntry } from '#common/school/media-room'
import { account as teacher } from '#service/teacher'
import { getsOf } from '#test/harness/class-people'
import { countVoices } from '#test/harness/count-voices'
import { lookAt } from '#test/harness/look-at'
import { beginLesson, command, enterSecondClass } from '#test/harness/second-class'
import { click, hasRecorded, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { PersonPage } from './pages/teacher'

declare const person: PersonPage

const [classmate, namesake] = ['u-2001', 'u-2002']

/** Who sits at the table; who has the middle in brackets. */
const seats = (page: Page) =>
  page.$$eval('[aria-label="圆桌"] article:not(.hide)', all =>
    all.map(seat => {
      // The element 'round_u-2001' stands for 'u-2001'.
      const id = seat.querySelector('.video')!.id.replace('round_', '')
      return seat.classList.contains('main') ? `(${id})` : id
    }),
  )

test('children meet at the round table', { timeout: 300_000 }, async ({ service, startApp, open }) => {
  const { lessons, messaging, rtc, secondClass } = service.control.areas
  // Both get the same nickname, so seats and people can be told apart by their ids alone.
  for (const student of lessons.classmates.slice(0, 2)) student.nickname = '小雨'
  const app = await startApp({ screen: [1280, 800] })
  const entered = await enterSecondClass(service, app)
  const { page, student, channel } = entered
  const enter = async (...people: string[]) => {
    const other = await open('test/pages/teacher.html', { errorsExpected: true })
    await other.waitForFunction(() => 'person' in globalThis)
    // The first of the people enters the room with picture and voice, while the loop below logs
    // everybody in for messages. The namesake, second in the teacher's page, therefore has a seat
    // later but no picture.
    await other.evaluate((entry: RoomEntry) => person.enter(entry), rtc.entry(people[0]!, channel))
    for (const one of people)
      await other.evaluate((login, name) => person.listen(login, name), messaging.login(one), channel)
    return other
  }
  // The three start together, and the child's own page is not among the results, as it is known
  // already.
  const [teacherPage, firstPage] = await Promise.all([
    enter(teacher, namesake),
    enter(classmate),
    beginLesson(page),
  ])
  const hears = () => page.evaluate(countVoices, 'audio')
  const seesPicture = (id: string) =>
    expect.poll(() => page.evaluate(lookAt, `#${id} video`)).toEqual(['320x240', true])
  await seesPicture('teacher')
  await expect.poll(hears).toBe(1)
  // The classmates' pages ask for everybody's picture and voice, whatever the class is doing.
  await firstPage.waitForSelector(`#video-${student}`)
  // The element for the child exists in the classmate's page, yet nothing comes through until both
  // sit at the table.
  expect(await getsOf(firstPage, student)).toEqual({ sees: false, hears: false })

  // What the child writes and says to the teacher alone when the table begins.
  await page.locator('.box').fill('我有点怕')
  await page.locator('[title="语音"]').click()
  await page.locator('[title="点击说话"]').click()
  await hasRecorded(page, 1)

  // The invitation goes by itself. Now the classmate is seen and heard too.
  command(service, student, '进入圆桌', `${classmate},${namesake},${student},`)
  await sees(page, '邀请加入圆桌讨论')
  await picture(page, 'round-table-invitation')
  await page.waitForSelector('[aria-label="圆桌"]')
  // The namesake is left out, having no picture to show.
  for (const id of [teacher, classmate, student]) await seesPicture(`round_${id}`)
  // The teacher and the classmate. The child's own voice is not played back.
  await expect.poll(hears).toBe(2)
  await expect.poll(() => getsOf(firstPage, student)).toEqual({ sees: true, hears: true })
  // The teacher has the middle at first. Both sides are sorted with the brackets already on, so
  // the order of the seats does not count.
  const everybody = [`(${teacher})`, student, classmate, namesake].toSorted()
  await expect.poll(async () => (await seats(page)).toSorted()).toEqual(everybody)
  await expect.poll(() => messaging.records(teacher)).toMatchObject([{ fileName: 'audio' }])
  expect(messaging.records(classmate)).toEqual([])
  const tableBox = page.locator('[aria-label="想对大家说点什么？"]')
  await tableBox.fill('大家好')
  await tableBox.click()
  await page.keyboard.press('Enter')
  for (const other of [teacherPage, firstPage])
    await expect.poll(() => other.evaluate(() => person.texts)).toContain('大家好')
  await picture(page, 'round-table')

  // The hand goes down by itself, while the others do this and that.
  const replies = () => {
    const records = messaging.records<{ description: string }>(teacher)
    return records.map(({ description }) => description).filter(text => text.startsWith('发言'))
  }
  await click(page, '我要发言')
  await sees(page, '发言中')
  await expect.poll(replies).toContain(`发言||true||${student}`)
  // The id of whoever shall have the middle travels as bytes: 'u-2001' becomes 117, 45, 50, 48,
  // 48, 49.
  const show = { messageType: 'RAW', description: '展示自我', rawMessage: [...Buffer.from(classmate)] }
  messaging.command(teacher, student, show)
  await expect.poll(() => seats(page)).toContain(`(${classmate})`)
  await picture(page, 'round-table-show')

  // Who had the middle goes; only that seat is lost.
  await firstPage.close()
  // The entry with the teacher in brackets stays in the list, so the middle must have gone back to
  // the teacher.
  const left = everybody.filter(id => id !== classmate)
  await expect.poll(async () => (await seats(page)).toSorted()).toEqual(left)
  await seesPicture(`round_${teacher}`)
  const backPage = await enter(classmate)
  // Whoever comes back gets a seat but not the middle.
  await expect.poll(async () => (await seats(page)).toSorted()).toEqual(everybody)
  await seesPicture(`round_${classmate}`)
  await expect.poll(hears).toBe(2)
  await sees(page, '我要发言')
  // Exactly one message for the raised hand and one for the lowered one, in this order, though
  // nothing here has lowered it.
  await expect.poll(replies).toEqual([`发言||true||${student}`, `发言||false||${student}`])
  // A picture of the talk goes with it. The teacher's chat panel is there, too, but hidden.
  await page.$$eval('input[accept^="image/"]', ([, input]) => {
    // A file input accepts nothing but a FileList, and a DataTransfer is the way to make one in a
    // page. Setting it fires no event, so the change is announced by hand.
    const data = new DataTransfer()
    const image = '<svg xmlns="http://www.w3.org/2000/svg"/>'
    data.items.add(new File([image], 'a.svg', { type: 'image/svg+xml' }))
    Object.assign(input!, { files: data.files })
    input!.dispatchEvent(new Event('change'))
  })
  // Picks the button in a section that is not hidden, for the same reason as the second input
  // above.
  await page.locator('section:not([style*="none"]) button.picture').click()
  await sees(page, '放大')
  command(service, student, '退出圆桌', 'quit')
  await seesPicture('teacher')
  // The enlarged picture was still open when the table ended and must not stay behind over the
  // lesson.
  expect(await page.evaluate(() => document.body.innerText)).not.toContain('放大')
  await seesPicture('me')
  await expect.poll(hears).toBe(1)
  await expect.poll(() => getsOf(backPage, student)).toEqual({ sees: false, hears: false })
  // The teacher goes on seeing and hearing the child, while the classmate no longer does.
  expect(await getsOf(teacherPage, student)).toEqual({ sees: true, hears: true })
  expect(await page.$eval('.box', box => box.textContent)).toBe('我有点怕')
  await picture(page, 'round-table-left')

  // Nobody sits there without hearing the teacher.
  command(service, student, '禁用老师麦克风')
  command(service, student, '进入圆桌', `${classmate},${student},`)
  await sees(page, '加入圆桌失败，请联系老师')
  await picture(page, 'round-table-refused')
  await page.locator('[role=status] [title="关闭"]').click()
  expect(await page.$('[aria-label="圆桌"]')).toBeNull()
  // Nor is anybody seen and heard there who was refused.
  await new Promise(done => setTimeout(done, 1000))
  expect(await getsOf(backPage, student)).toEqual({ sees: false, hears: false })
  expect(await getsOf(teacherPage, student)).toEqual({ sees: true, hears: true })
  command(service, student, '启用老师麦克风')

  // A page that is loaded anew comes back to the table, with the same child in its middle.
  command(service, student, '进入圆桌', `${classmate},${student},`)
  await page.waitForSelector('[aria-label="圆桌"]')
  // The service now says that the classmate has the middle. The open page is not told by a
  // command, so what it shows after the reload comes from there.
  secondClass.teacherOf(student).set(classmate, { is_in_round_table: true, is_in_center: true })
  command(service, student, '刷新')
  await page.waitForFunction(() => !document.querySelector('[aria-label="圆桌"]'), { polling: 100 })
  await beginLesson(page)
  await expect.poll(() => seats(page)).toContain(`(${classmate})`)
  await seesPicture(`round_${classmate}`)
  // Three people this time, as the namesake was not called to this table.
  expect((await seats(page)).toSorted()).toEqual([`(${classmate})`, teacher, student].toSorted())
  app.errors.splice(0, Infinity, ...app.errors.filter(error => !error.includes('socket')))
})
