/*
 * Checks that film, voice note, recording, question and program take turns in one class page.
 * `listenTo` is installed before the class starts, and the later helpers ask the page what can be
 * heard at the moment. The test starts one sound on top of another and waits for the right one to
 * win and for the interrupted one to come back. On the way it checks that the teacher's enlarged
 * picture gives way to a question, and that a double press does not reach the blocks.
 */
import { account as teacher } from '#service/teacher'
import { run } from '#test/harness/blocks'
import { ideOf, spriteNames } from '#test/harness/class-ide'
import { startClass } from '#test/harness/class-people'
import { walkingCat, walkTask, whoFlies } from '#test/harness/film-questions'
import { click, hasRecorded, sees } from '#test/harness/sign-in'
import { heardTogether, hears, hearsPrograms, isQuiet, listenTo } from '#test/harness/sounding'
import { expect, picture, test } from '#test/harness/test'

/**
 * Lives in the IDE's frame, where it is set to 0 further down; here it is only a type.
 */
declare let presses: number

test('one voice speaks at a time, and a question comes first', { timeout: 300_000 }, async ({
  service,
  app,
  open,
}) => {
  const { liveClass, messaging } = service.control.areas
  const courseFields = { questions: [whoFlies(71), walkTask], samples: [walkingCat] }
  const { id, page } = await startClass({ service, app, open, lesson: { courseFields }, before: listenTo })
  // Records the note that later competes with the film.
  await page.locator('[title="点击说话"]').click()
  await hasRecorded(page, 3)
  await page.locator('[title="点击结束"]').click()
  await expect.poll(() => messaging.records(teacher)).toMatchObject([{ type: 'SOUND_MESSAGE' }])
  await sees(page, '在线')
  const enlarged = () => page.$('[title=缩小画面]').then(button => button !== null)
  await page.hover('aside header')
  await page.locator('[title=放大画面]').click()
  await expect.poll(enlarged).toBe(true)

  // The film stops twice: first for question 71, then for the task.
  const pauses = [
    { pause_time: 6, question_id: 71 },
    { pause_time: 8, question_id: 74 },
  ]
  const film = { type: 'VIDEO', id: 31, name: '小猫学走路', pauses }
  messaging.command(teacher, `u-${id}`, { ...film, sequenceNumber: service.control.now() })
  await hears(page, 'film')
  // The film waits for a note, until somebody plays it.
  await page.locator('.note').click()
  await hears(page, 'note')
  await hears(page, 'film')
  await page.locator('.note').click()
  await hears(page, 'note')
  await (await page.waitForSelector('.player .sign'))!.evaluate(sign => (sign as HTMLElement).click())
  await hears(page, 'film')
  expect(await page.$('.note.playing')).toBeNull()
  // It would be heard in what the child says.
  await page.locator('[title="点击说话"]').click()
  await hasRecorded(page, 1)
  await isQuiet(page)
  await page.locator('[title="点击结束"]').click()
  await hears(page, 'film')

  // The question does not lie below the teacher's picture, which comes back after it.
  await hears(page, 'begin-answer')
  await sees(page, '谁会飞？')
  expect(await enlarged()).toBe(false)
  await picture(page, 'question-beside-teacher')
  await page.locator('::-p-xpath(//*[@role="option"][b="B"])').click()
  await click(page, '提交')
  await expect.poll(enlarged).toBe(true)
  await hears(page, 'begin-task')
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])

  // The second press on the button that closes the task's card is not meant for the blocks behind it.
  await click(page, '开始动手')
  await sees(page, '忘了怎么做？')
  await page.mouse.click(640, 400)
  await click(page, '课堂任务')
  const ide = await ideOf(page)
  await ide.evaluate(() => {
    // Listening in the capture phase counts a press even if something inside the IDE stops the
    // event.
    Object.assign(globalThis, { presses: 0 })
    document.addEventListener('pointerdown', () => presses++, true)
  })
  await click(page, '开始动手')
  // Looks every 20 ms, so that the second press follows soon after the card is gone, at the same
  // place, as in a double click.
  await page.waitForFunction(() => !document.body.innerText.includes('开始动手'), { polling: 20 })
  for (const action of ['down', 'up'] as const) await page.mouse[action]({ clickCount: 2 })
  expect(await ide.evaluate(() => presses)).toBe(0)
  // After a pause the same press must get through. This also proves that the counter works and
  // that the 0 above means something.
  await new Promise(done => setTimeout(done, 600))
  await page.mouse.down()
  await page.mouse.up()
  expect(await ide.evaluate(() => presses)).toBe(1)

  // A film that is looked at again rests while teacher and child talk.
  await click(page, '回看视频')
  await hears(page, 'film')
  liveClass.setStatus(id, { raiseHandStatus: 2 })
  await isQuiet(page)
  liveClass.setStatus(id, { raiseHandStatus: 3 })
  await hears(page, 'film')
  await page.locator('[role=dialog]:has(video) [title="关闭"]').click()

  // A program goes on below a lock, and is not heard.
  const isHeard = expect.poll(() => hearsPrograms(ide))
  // A note lasts 2 seconds and a new one starts every 500 ms, so they overlap and leave no gap
  // that could pass for silence.
  const organ = '{ program: 16, key: 60, seconds: 2 }'
  await run(
    ide,
    `const [, cat] = vm.runtime.targets
    setInterval(() => cat.sprite.soundBank.playNote(cat, ${organ}), 500)`,
  )
  await isHeard.toBe(true)
  liveClass.setStatus(id, { lock: true })
  await isHeard.toBe(false)
  liveClass.setStatus(id, { lock: false })
  await isHeard.toBe(true)
  expect(await heardTogether(page)).toEqual([])
})
