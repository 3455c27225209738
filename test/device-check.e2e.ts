/*
 * Takes one student through the device check, from the microphone to the network, with a wrong
 * attempt at the microphone and at the loudspeaker. The results on the page are then compared with
 * the record that reaches the service, and a new start shows that the check no longer comes
 * unasked. The page's getUserMedia is wrapped before sign-in, so that after a step the test can
 * ask whether its streams have ended.
 */
import type { Page } from 'puppeteer-core'
import { waitFor } from '#test/harness/app'
import { hurryWaits } from '#test/harness/hurry'
import { click, noDialog, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

declare global {
  /** Every track that the page has opened. */
  var openedTracks: MediaStreamTrack[]
}

/**
 * An empty list passes as well, since every() is true for it, so this says something only after a
 * step that has opened a stream.
 */
const noTrackLives = (page: Page) =>
  waitFor('the end of all streams', () =>
    page.evaluate(() => openedTracks.every(track => track.readyState === 'ended')),
  )

test('a new computer is checked before the first lesson', async ({ service, startApp }) => {
  const { account, equipment, lessons, speech } = service.control.areas
  // Half an hour ahead, which is near enough for the reminder that has to come before the check.
  const [lesson] = lessons.set(account.first.id, [{ startsIn: 1_800_000, title: '太空大冒险' }])
  const app = await startApp({ newComputer: true, errorsExpected: true })
  const page = await app.page('main')
  await page.evaluate(() => {
    globalThis.openedTracks = []
    // Bound, because the browser's function throws when it is called without its mediaDevices.
    // Streams opened before the wrapper is in place would be missing from the list.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async wanted => {
      const stream = await open(wanted)
      openedTracks.push(...stream.getTracks())
      return stream
    }
  })
  await signIn(page, service)
  // The lesson's reminder comes first, alone.
  await sees(page, '开课提醒')
  await page.waitForFunction(() => document.querySelectorAll('[role=dialog]').length === 1)
  await page.locator('[role=dialog] [title="关闭"]').click()
  await sees(page, '入门体检')
  await sees(page, '完成设备的检测')
  await picture(page, 'check-welcome')
  await page.locator('[role=dialog] .skippable').click()
  await click(page, '准备好了')

  // Joins the first four items into one text, such as 1234, the form in which the speech service
  // is given its digits.
  const shown = () =>
    page.$$eval('[role=dialog] ol li', all =>
      all
        .map(item => item.textContent!.trim())
        .slice(0, 4)
        .join(''),
    )
  await sees(page, '开始检测')
  // The digits to read lie between 1 and 8, as the pattern below demands, so this answer must be
  // wrong whatever is shown.
  speech.digits = '0000'
  await picture(page, 'check-microphone')
  await click(page, '开始检测')
  await sees(page, '请大声读出数字')
  await picture(page, 'check-recording')
  await page.waitForSelector('[role=dialog] li.wrong')
  await picture(page, 'check-wrong')
  await click(page, '再试')
  // Read after the retry and set before the next recording, so that the answer fits the digits
  // that are on the page now.
  speech.digits = await shown()
  expect(speech.digits).toMatch(/^[1-8]{4}$/)
  await click(page, '开始检测')
  await sees(page, '听到你的声音了')
  expect(await page.$$('[role=dialog] li.right')).toHaveLength(4)
  await picture(page, 'check-heard')
  await sees(page, '点击播放音频按钮')
  await noTrackLives(page)
  await picture(page, 'check-speaker')

  // The test answers by what it knows of the questions; each shows its two options.
  const right = ['老虎', '10', '冬天', '夜晚', 'ABC']
  const play = () => page.locator('[role=dialog] [title="播放"]').click()
  const answer = async (correct: boolean) => {
    // Buttons without a known answer among them give undefined, which keeps the wait going. So the
    // choice is not made from an empty row or from buttons of another step.
    const options = await waitFor('the options', async () => {
      const all = await page.$$eval('[role=dialog] .buttons button', buttons =>
        buttons.map(button => button.textContent!.trim()),
      )
      return all.some(option => right.includes(option)) ? all : undefined
    })
    // For true this finds the known answer, for false the first option that is not one.
    await click(page, options.find(option => right.includes(option) === correct)!)
  }
  await play()
  // The first of two attempts, which the record later shows as loudspeakerCount 2. The wrong
  // digits do the same for microphoneCount.
  await answer(false)
  await click(page, '再试一次')
  await picture(page, 'check-question')
  await answer(true)

  // The whole film plays in the class's test.
  await page.evaluate(hurryWaits, { 15000: 8000 })
  await sees(page, '请注意打开摄像头哦')
  await sees(page, '没有画面')
  await picture(page, 'check-camera')
  await click(page, '有画面')
  await noTrackLives(page)

  await sees(page, '播放是否流畅呢')
  await page.waitForFunction(
    () => (document.querySelector('[role=dialog] video') as HTMLVideoElement).currentTime > 5,
  )
  await picture(page, 'check-video')
  await sees(page, '视频播放是否流畅？')
  await picture(page, 'check-video-asked')
  await click(page, '流畅')

  await sees(page, '测速完成')
  await picture(page, 'check-network')

  const summary = await page
    .waitForSelector('[role=dialog] h3')
    .then(title => title!.evaluate(({ textContent }) => textContent))
  const results = await page.$$eval('[role=dialog] li', all =>
    all.map(item => item.innerText.replaceAll(/\s+/g, ' ')),
  )
  // The speeds differ from run to run, so the fifth line stays open here and is compared with the
  // stored record below.
  expect(results.slice(0, 5)).toEqual([
    '摄像头 正常',
    '音频 正常',
    '麦克风 正常',
    '视频 正常',
    expect.any(String),
  ])
  await picture(page, 'check-result')
  const broken = service.control.disturb('insertUserEquipment', { status: 500, times: 1 })
  await click(page, '提交')
  await sees(page, '提交失败，请重试')
  broken()
  // The failed attempt must leave nothing behind; otherwise the record read after the second one
  // could be that of the first.
  expect(equipment.records).toEqual([])
  await click(page, '提交')
  await noDialog(page)
  const [record] = equipment.records
  expect(record).toMatchObject({
    student: account.first.id,
    summary,
    microphone: true,
    microphoneCount: 2,
    loudspeaker: true,
    loudspeakerCount: 2,
    camera: true,
    video: true,
    pythonEnv: true,
    imgBase64: expect.stringMatching(/^iVBOR/),
    tapeBase64: expect.stringMatching(/^UklGR/),
  })
  const { networkDownloadSpeed, networkUploadSpeed } = record!
  expect(results[4]).toContain(`下载网速：${networkDownloadSpeed}KB/s 上传网速：${networkUploadSpeed}KB/s`)

  // From now on it only comes when it is asked for.
  lesson!.start += 24 * 3_600_000
  await app.restart()
  const again = await app.page('main')
  await sees(again, '太空大冒险')
  expect(await again.$('[role=dialog]')).toBeNull()
  // A plain array takes what the page pushes to _hmt, so that the last event can be read at the
  // end.
  await again.evaluate(() => Object.assign(globalThis, { _hmt: [] }))
  await click(again, '设备检测')
  await again.locator('[role=dialog] .skippable').click()
  await click(again, '准备好了')
  // Without a number of times the failure lasts. The student must still get on to the loudspeaker
  // by 下一步.
  service.control.disturb('sentenceRecognition', { status: 500 })
  await click(again, '开始检测')
  await click(again, '下一步')
  await sees(again, '点击播放音频按钮')
  await again.locator('[role=dialog] [title="关闭"]').click()
  const events = await again.evaluate(() => (globalThis as unknown as { _hmt: unknown[][] })._hmt)
  expect(events.at(-1)).toEqual([
    '_trackEvent',
    'device_info',
    'check_device_close_zireru',
    'step_3',
    expect.any(Number),
  ])
})
