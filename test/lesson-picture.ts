/*
 * Starts a service with a folder of its own, gives the application a drawn child as its camera
 * picture, joins a lesson and photographs the page once the film's question stands there. The
 * camera file has to be written before the application starts, because its path is among the
 * browser's switches. Application, service and folder are then removed in that order, also when
 * the lesson fails.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { areas } from '#service/areas'
import { startService } from '#service/core/service'
import { walkLesson } from '#service/lessons/block-lessons/walk'
import { withQuestions } from '#service/lessons/lesson-questions'
import { day, meadow } from '#service/materials/backdrops'
import { drawScene } from '#service/materials/pictures'
import { account as teacher } from '#service/teacher'
import { TestApp } from '#test/harness/app'
import { closeSharedBrowser, dist, sharedBrowser, testSwitches } from '#test/harness/browser'
import { joinLesson, sees } from '#test/harness/sign-in'

/**
 * In bytes, 307,200. The size is checked after the picture is written, so a file that is too large
 * stays on the disk when the error is thrown.
 */
const largest = 300 * 1024

/** What the camera sees: a child who can be shown to everybody. */
async function drawChild(file: string): Promise<void> {
  const page = await (await sharedBrowser()).newPage()
  await page.setViewport({ width: 640, height: 480 })
  const child = drawScene({ size: [640, 480], sky: day, ground: meadow, things: [['girl', 320, 470, 400]] })
  await page.setContent(`<body style="margin:0">${child}`)
  // Chromium takes a .mjpeg file as a row of JPEG frames, so one JPEG serves as a still camera
  // picture. The type is named because the file's ending does not tell it.
  await page.screenshot({ type: 'jpeg', path: file as `${string}.jpeg` })
  await closeSharedBrowser()
}

/** Takes the README's picture of a lesson from the running application. */
export default async function takeLessonPicture(file: string): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-picture-'))
  const service = await startService({ folder, areas, pages: dist })
  const camera = join(folder, 'child.mjpeg')
  await drawChild(camera)
  const app = new TestApp(service.origin, {
    screen: [1280, 800],
    environment: {
      TAVOMI_BROWSER_SWITCHES: [
        ...testSwitches,
        '--remote-debugging-port=0',
        '--screen-info={1280x800}',
        `--use-file-for-fake-video-capture=${camera}`,
      ].join(' '),
    },
  })
  const { account, lessons, messaging } = service.control.areas
  const title = '小猫学走路'
  const { questions, samples, videos } = withQuestions(
    { id: 8, title, videos: [{ id: 8, type: 'MAIN' }] },
    walkLesson,
  )
  lessons.set(account.first.id, [{ startsIn: -60_000, title, courseFields: { questions, samples } }])
  try {
    await app.start()
    const page = await joinLesson(app, service)
    const student = `u-${account.first.id}`
    messaging.write(teacher, student, '你好，我是小鹿老师[微笑] 准备好了吗？')
    messaging.command(teacher, student, { ...videos![0], type: 'VIDEO', sequenceNumber: 1 })
    await sees(page, '该用哪一块积木')
    // A picture that failed to load counts as complete too, so its width is asked for as well.
    await page.waitForFunction(() =>
      [...document.querySelectorAll('img')].every(({ complete, width }) => complete && width),
    )
    await page.screenshot({ path: file as `${string}.png` })
  } finally {
    await app.remove()
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  }
  const { size } = statSync(file)
  if (size > largest) throw new Error(`${file} has ${size} bytes, more than ${largest}`)
}
