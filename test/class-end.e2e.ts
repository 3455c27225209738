/*
 * Plays the end of a lesson as the child meets it: the exam, the questionnaire, stars with the
 * code of a handed-in work, and the summary after class. The test sends commands as the teacher,
 * arranges failures in the service just before the step that meets them, and checks both the page
 * and what the service has stored. One page goes through the whole lesson, so the order of the
 * steps counts: the stars in the summary build on what was granted before.
 */
import type { ElementHandle, Page } from 'puppeteer-core'
import QRCode from 'qrcode'
import { paper } from '#service/exam/paper'
import { account as teacher } from '#service/teacher'
import { reload } from '#test/harness/app'
import { startClass } from '#test/harness/class-people'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const sample = 5

/** Presses the right options of a question, or the last one; twice, as children do. */
async function answer(page: Page, number: number, rightly = true): Promise<void> {
  // `number` counts from 1, as `nth-child` does, while the options in `answer` count from 0, hence
  // the two shifts. Question 3 is `paper[2]`, and its option 0 is `button:nth-child(1)`.
  const { options, answer } = paper[number - 1]!
  const question = `[role=dialog] ol > li:nth-child(${number})`
  for (const option of rightly ? answer : [options.length - 1])
    await page.locator(`${question} .options button:nth-child(${option + 1})`).click({ count: 2 })
}

/** Runs in the page: the points of a drawn code, row by row. @param size points in a row */
function readCode(canvas: Element, size: number): boolean[] {
  const { width } = canvas as HTMLCanvasElement
  const { data } = (canvas as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, width)
  const margin = 2
  // Hits the middle of a point, past a margin of two points on either side. On a canvas 450 wide
  // with 41 points in a row, one point takes 450 / 45 = 10 pixels, so point 0 is read at 25.
  const place = (point: number) => Math.floor(((margin + point + 0.5) * width) / (size + 2 * margin))
  return Array.from({ length: size * size }, (_, index) => {
    const [x, y] = [place(index % size), place(Math.floor(index / size))]
    // A pixel has four bytes; the first of them, red, decides, and below 128 counts as dark.
    return data[(y * width + x) * 4]! < 128
  })
}

const chosen = (page: Page) =>
  page.$$eval('[role=dialog] li p > b', answers => answers.map(({ textContent }) => textContent))

test('the child sits the exam, says how it was, and counts the stars of the lesson', async ({
  service,
  startApp,
  open,
}) => {
  const { control } = service
  const { exams, feedback, grantStars, lessons, messaging, stars, workCodes, works } = control.areas
  const app = await startApp({ screen: [1280, 800] })
  const lesson = { courseFields: { samples: [{ id: sample, name: '小猫捉迷藏' }] } }
  const { id, page, room } = await startClass({ service, app, open, lesson })
  const student = `u-${id}`
  const command = (type: string, sequenceNumber: number) =>
    messaging.command(teacher, student, { type, sequenceNumber })
  const told = (title: string) =>
    messaging.records<{ title?: string }>(teacher).filter(record => record.title === title).length

  // `times: 1` fails one request, so the retry gets the paper.
  control.disturb('/exam/Api', { status: 500, times: 1 })
  command('EXAM_PAPER', 70)
  await sees(page, '试卷加载失败')
  await click(page, '重试')
  await sees(page, '小猫就开始走路')
  await page.waitForFunction(() =>
    [...document.querySelectorAll<HTMLImageElement>('[role=dialog] img')].every(
      ({ complete, width }) => complete && width,
    ),
  )
  await picture(page, 'exam')
  // Questions 1 and 2 are answered wrongly, 3 to 8 rightly, and the ninth stays open. That holds
  // up the handing in for now and makes the two wrong answers that the result counts.
  for (const { sort_num } of paper.slice(0, 8)) await answer(page, sort_num, sort_num > 2)
  await click(page, '交卷')
  await sees(page, '请回答完所有题目，才可交卷哦～')
  const answers = await chosen(page)
  // The same command under the same number must not clear what was chosen, and neither must the
  // reload after it.
  command('EXAM_PAPER', 70)
  await expect.poll(() => chosen(page)).toEqual(answers)
  await reload(page)
  await expect.poll(() => chosen(page)).toEqual(answers)
  expect(answers.at(-1)).toBe('未答')
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  command('EXAM_PAPER', 70)
  await answer(page, 9)
  await picture(page, 'exam-again')
  const away = { status: 500, times: 1, body: { error: '请稍后再交卷' } }
  control.disturb('/examination/commit', away)
  await click(page, '交卷')
  await sees(page, away.body.error)
  // However often it is pressed, the paper is handed in once.
  control.disturb('/examination/commit', { delay: 500 })
  await page.focus('.hand-in')
  for (let times = 0; times < 3; times++) await page.keyboard.press('Enter')
  await sees(page, '答错：2 题')
  await page.waitForSelector('[role=img][aria-label="78"]')
  await picture(page, 'exam-result')
  // One element means that one paper was stored. The empty objects match whatever the other
  // answers are, but fix the number of items at nine.
  expect(exams).toMatchObject([{ student: id, items: [{ seq_num: 1, answer: [2] }, ...Array(8).fill({})] }])
  await expect.poll(() => told('学生已交卷，可以前往考试成绩查看')).toBe(1)
  // The paper was sent three times under number 70, yet the teacher is told of it once.
  expect(told('你已成功向该学生发送期末试卷')).toBe(1)
  await page.locator('[role=dialog] [title=关闭]').click()

  command('QUESTION_NAIRE', 80)
  await sees(page, '请点击星星进行评价！')
  const rate = async (question: number, star: number) => {
    const ratings = await page.$$('.rating')
    const button = (await ratings[question]!.$(`[title="${star}颗星"]`)) as ElementHandle<HTMLElement>
    await button.click()
  }
  await rate(0, 2)
  await page.locator('::-p-text(太难了)').click({ count: 2 })
  await rate(1, 4)
  await rate(2, 5)
  await picture(page, 'feedback')
  // Sent again while the form is half done: stars and tag must survive it, as the stored feedback
  // shows. The tag was clicked twice and is still there, once.
  command('QUESTION_NAIRE', 80)
  await click(page, '提交', '[role=dialog] button:enabled')
  await sees(page, '感谢您的反馈')
  expect(feedback).toMatchObject([
    {
      course_id: room,
      items: [
        { id: 1, stars: 2, desc: '不太喜欢', tags: ['太难了'] },
        { id: 2, stars: 4, desc: '大部分听懂了', tags: [] },
        { id: 3, stars: 5, desc: '', tags: [] },
      ],
      remark: '',
    },
  ])

  works.works.push({
    id: 70009,
    student: id,
    name: '小猫捉迷藏',
    description: '',
    operation_guide: '',
    type: 'COURSE_SUBMIT',
    status: 'SUBMITTED',
    relation_id: sample,
    homework_id: null,
    project_subordinate: 0,
    cover_url: '',
    scratch_url: '',
    updated: control.now(),
    create_time: new Date(control.now()).toISOString(),
    program: null,
  })
  // The plain code, which any phone reads.
  workCodes.type = 1
  grantStars(id, room, 5)
  const canvas = await page.waitForSelector('figure canvas')
  const address = `${service.origin}/?id=70009#/preview`
  // Level and version must be the ones the page draws with, or the points differ although the
  // address is the same. Version 6 has 41 points in a row, so 1681 values are compared.
  const { data, size } = QRCode.create(address, { errorCorrectionLevel: 'H', version: 6 }).modules
  expect(await canvas!.evaluate(readCode, size)).toEqual([...data].map(Boolean))
  await page.locator('footer [title=关闭]').click()
  await page.waitForFunction(() => !document.body.innerText.includes('恭喜你本节课'))

  workCodes.type = 2
  grantStars(id, room, 1)
  grantStars(id, room, 6)
  lessons.finish(id)
  command('CLASS_OVER', 90)
  await sees(page, '下课啦，你真棒！')
  await page.waitForFunction(() => document.querySelector('.count .number')?.textContent === '10')
  await picture(page, 'class-over-count')
  await sees(page, '恭喜你本节课一共获得了')
  await sees(page, '课堂表现')
  const total = () => page.$eval('.total .number', ({ textContent }) => textContent)
  expect(await total()).toBe('18')
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('figure img')?.naturalWidth)
  await sees(page, '额外奖励')
  await picture(page, 'class-over-summary')
  workCodes.scan(id)
  await sees(page, '微信扫码试玩')
  // 18 before the scan and 23 after it, so the scan brings 5. The number is read once and must be
  // right as soon as the text above shows.
  expect(await total()).toBe('23')
  expect(stars[id]).toEqual({ left: 23, all: 23 })
  await picture(page, 'class-over-scanned')
  await page.locator('[title=积分商城]').click()
  await page.waitForSelector('iframe[title=积分商城]')
  await picture(page, 'class-over-shop')
  await page.locator('header [title=关闭]').click()
  await page.locator('footer [title=关闭]').click()
  await page.waitForFunction(() => !document.body.innerText.includes('恭喜你本节课'))
  // The paper and the answers that had failed at first.
  expect(app.errors.splice(0).filter(error => !/exam/.test(error))).toEqual([])
}, 300_000)
