/*
 * Checks who sees and hears whom in a live class, with real pages for child, teacher and
 * classmate. `lookAt` and `countVoices` run in those pages and report the picture and the voices
 * that arrive; the test changes the class through the service's controls and polls until the pages
 * agree. The first test takes one lesson through failing cameras, dropped connections and the
 * forms a class can have, for both values of `trtc_model`. The others cover a change of teacher
 * and a flood of connection offers. State carries over from step to step, so a step has to undo
 * what the next one does not expect.
 */
import { io } from 'socket.io-client'
import { onTestFinished } from 'vitest'
import { mediaRoomPath, type RoomEntry } from '#common/school/media-room'
import { teacher as profile } from '#service/lessons/teacher-profile'
import { roundTable } from '#service/live-class/round-table'
import { account as teacher } from '#service/teacher'
import { classmate, getsOf, startClass } from '#test/harness/class-people'
import { countVoices } from '#test/harness/count-voices'
import { lookAt } from '#test/harness/look-at'
import { advanceClock } from '#test/harness/set-clock'
import { sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { PersonPage } from './pages/teacher'

/**
 * These names exist in the browser pages, not here: `person` in the teacher's page, the other two
 * once `keepTracks` has run in the child's. They may be used only inside functions that are
 * evaluated there.
 */
declare const person: PersonPage
declare const tracks: MediaStreamTrack[]
/** Cameras of the child's computer. Another program has the built-in one. */
declare let cameras: 'none' | 'built-in' | 'both'

/** Runs in a page: the plugs of camera and microphone are out for a moment. */
function pullPlugs(): void {
  for (const track of tracks) {
    if (track.readyState !== 'live') continue
    // `stop()` ends a track without firing `ended`, which a page gets when a device goes away by
    // itself. So the event is sent by hand.
    track.stop()
    track.dispatchEvent(new Event('ended'))
  }
}

/**
 * Runs in a page: cameras open slowly from now on, and all that is opened is remembered. At first there is no camera that
 * could be opened.
 */
function keepTracks(first: string): void {
  const { prototype } = MediaDevices
  // Keeps the browser's own functions, which the replacements still call; without them the
  // replacements would call themselves.
  const { enumerateDevices, getUserMedia } = prototype
  prototype.enumerateDevices = async function () {
    const devices = await enumerateDevices.call(this)
    const builtIn = { kind: 'videoinput', deviceId: 'built-in', groupId: 'built-in', label: 'Built-in' }
    // Microphones and speakers stay in the list throughout. The real cameras join it with `both`,
    // behind the built-in one.
    const others = devices.filter(({ kind }) => kind !== 'videoinput' || cameras === 'both')
    return cameras === 'none' ? others : [builtIn as MediaDeviceInfo, ...others]
  }
  prototype.getUserMedia = async function (wanted) {
    // Requests with `video: true` or without video skip these checks and go straight to the
    // browser.
    if (typeof wanted?.video === 'object') {
      if (cameras === 'none') throw new DOMException('no camera', 'NotFoundError')
      const { deviceId } = wanted.video
      const id = typeof deviceId === 'object' ? (deviceId as { exact?: string }).exact : deviceId
      const devices = await this.enumerateDevices()
      const chosen = devices.find(device => device.deviceId === id)
      // The built-in camera is first in the list whenever there is one. Asking for `built-in`
      // finds `devices[0]` and fails as in use; an unknown or missing id finds nothing and fails
      // the same way. So the page gets a picture only by naming one of the other cameras.
      if (!chosen || chosen === devices[0]) throw new DOMException('in use', 'NotReadableError')
    }
    return getUserMedia.call(this, wanted)
  }
  for (const name of ['getUserMedia', 'getDisplayMedia'] as const) {
    // Picks up the `getUserMedia` replaced above, so this loop must come after it. The 700 ms then
    // pass before a refusal too, and tracks are remembered only when opening succeeds.
    const open = prototype[name]
    prototype[name] = async function (this: MediaDevices, wanted) {
      if (wanted?.video) await new Promise(done => setTimeout(done, 700))
      const stream = await open.call(this, wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
  }
  // As globals they can be read and changed by later calls into the page, which is how the test
  // plugs the cameras in.
  Object.assign(globalThis, { tracks: [], cameras: first })
}

test.for(['web', 'electron'] as const)(
  'child and teacher see and hear each other (%s)',
  { timeout: 400_000 },
  async (model, { service, startApp, open }) => {
    const { control } = service
    const { account, classEntry, liveClass, messaging, rtc } = control.areas
    classEntry.client_config.trtc_model = model
    const app = await startApp({ screen: [1280, 720] })
    const student = `u-${account.first.id}`
    const { id, page, teacherPage, classmatePage } = await startClass({
      service,
      app,
      open,
      async before(child) {
        // Both start without a usable camera but with different errors: `web` finds one that is in
        // use, `electron` finds none.
        await child.evaluate(keepTracks, model === 'web' ? 'built-in' : 'none')
        // While the camera is being opened.
        rtc.dropAt(student, 'enter')
      },
    })
    const teacherSees = () => teacherPage.evaluate(lookAt, `#video-${student}`)
    const teacherHears = () => teacherPage.evaluate(countVoices, `#audio-${student}`)
    // Like the other helpers it gives the size of the picture, empty if there is none, and a flag
    // that goes with it. The two models show the teacher in different elements.
    const childSees = () => page.evaluate(lookAt, model === 'web' ? '[title=教师摄像头]' : '.main video')
    const childHears = () => page.evaluate(countVoices)
    const classmateGets = () => getsOf(classmatePage, student)

    await sees(page, '在线')
    await expect.poll(teacherHears).toBe(1)
    // The voice must not wait for the camera: the teacher hears the child while there is no
    // picture.
    expect((await teacherSees())[0]).toBe('')
    await page.evaluate(() => {
      cameras = 'both'
    })
    await expect.poll(teacherSees).toEqual(['320x240', true])
    await expect.poll(childSees).toEqual(['320x240', true])
    await expect.poll(childHears).toBe(1)
    // The classmate's page asks for everybody's picture and voice, whatever the class is doing.
    await classmatePage.waitForSelector(`#video-${student}`)
    expect(await classmateGets()).toEqual({ sees: false, hears: false })
    await page.waitForSelector('[title=本地摄像头]')
    await picture(page, `class-media-${model}`)
    const live = () => page.evaluate(() => tracks.filter(({ readyState }) => readyState === 'live').length)
    await page.evaluate(pullPlugs)
    // The old tracks have all ended, so what is live now was opened afterwards. More than one
    // means that not just one device came back.
    await expect.poll(live).toBeGreaterThan(1)
    await expect.poll(teacherSees).toEqual(['320x240', true])
    await expect.poll(teacherHears).toBe(1)
    if (model === 'electron') {
      // The library has the camera; the IDE's programs get its picture all the same.
      const ide = page.frames().find(frame => frame.url().includes('/ide/'))!
      // The name of the track's class tells where the picture comes from: one captured from a
      // canvas is not the camera itself. The track is stopped at once so that it does not stay
      // open.
      const openCamera = async () => {
        const [track] = (await navigator.mediaDevices.getUserMedia({ video: true })).getTracks()
        track!.stop()
        return track!.constructor.name
      }
      expect(await ide.evaluate(openCamera)).toBe('CanvasCaptureMediaStreamTrack')
      // A check of one microphone is not passed by another one.
      const openUnplugged = () =>
        navigator.mediaDevices.getUserMedia({ audio: { deviceId: { exact: 'unplugged' } } }).then(
          () => '',
          ({ name }) => name,
        )
      expect(await page.evaluate(openUnplugged)).toBe('OverconstrainedError')
    }

    const command = (record: object) => messaging.command(teacher, student, record)
    const refusals = () =>
      messaging.records<{ value?: string }>(teacher).filter(({ value }) => value === 'noScreen').length
    let asked = 0
    // Asks again only after a refusal. At first 0 refusals equal 0 requests, so it asks; then 0 is
    // not 1 and it just looks; a refusal makes it 1 and 1, and it asks once more.
    const seesScreen = async () => {
      // A busy machine can take longer for its screen than the page waits.
      if (refusals() === asked) {
        asked++
        command({ type: 'SWITCH_STREAM', value: 'screen' })
      }
      return (await teacherSees())[0]
    }
    // The size of the app's screen, so it is not the camera's picture.
    await expect.poll(seesScreen).toBe('1280x720')
    command({ type: 'SWITCH_STREAM', value: 'camera' })
    await expect.poll(teacherSees).toEqual(['320x240', true])

    liveClass.setStatus(id, { studentAudioStatus: false })
    await expect.poll(teacherHears).toBe(0)
    const entries = () => rtc.entries.filter(name => name === student).length
    // The first entry was dropped on purpose, so the student has come in twice.
    expect(entries()).toBe(2)
    rtc.dropAt(student, 'sends')
    command({ type: 'SWITCH_STREAM', value: 'reset' })
    // The reset makes one entry, which is dropped at `sends`, and the recovery makes another: 2 +
    // 2 = 4.
    await expect.poll(entries).toBe(4)
    await expect.poll(teacherSees).toEqual(['320x240', true])
    // The teacher had turned the microphone off before the reset, and a new entry must not turn it
    // on again.
    expect(await teacherHears()).toBe(0)
    liveClass.setStatus(id, { studentAudioStatus: true })
    await expect.poll(teacherHears).toBe(1)

    // Asks the teacher's page what it gets from the child, which shows that the camera is not sent
    // at all, rather than just hidden.
    const sent = () => teacherPage.evaluate(name => person.sendsOf(name), student)
    liveClass.setStatus(id, { classModel: 0 })
    await sees(page, '语音授课中...')
    await expect.poll(sent).toEqual(['audio'])
    await expect.poll(childHears).toBe(1)
    expect((await childSees())[0]).toBe('')
    await page.waitForFunction(() => !document.querySelector('[title=本地摄像头]'))
    await picture(page, `class-media-voices-${model}`)
    // Set before the class model changes, so that the connection breaks while the picture is being
    // brought back.
    rtc.dropAt(student, 'signal')
    liveClass.setStatus(id, { classModel: 1 })
    await expect.poll(teacherSees).toEqual(['320x240', true])

    liveClass.setRoom(id, { isGroupChat: 1 })
    // The teacher and the classmate make two voices; after the chat it is one again.
    await expect.poll(childHears).toBe(2)
    await expect.poll(classmateGets).toEqual({ sees: false, hears: true })
    await picture(page, `class-media-group-${model}`)
    liveClass.setRoom(id, { isGroupChat: 0 })
    await expect.poll(childHears).toBe(1)

    // At the round table the teacher and the classmate are seen.
    liveClass.table(id, roundTable.begin(2001, id))
    for (const place of [4, 7])
      await expect
        .poll(() => page.evaluate(lookAt, `.room > .picture:nth-child(${place}) video`))
        .toEqual(['320x240', true])
    await picture(page, `class-media-table-${model}`)
    await expect.poll(classmateGets).toEqual({ sees: true, hears: false })
    // This library plays a classmate whose microphone is on, as it did in the group's chat.
    if (model === 'electron') await expect.poll(childHears).toBe(2)
    // At the table the child is seen but not heard, so its microphone must come back when the
    // table ends.
    expect(await teacherHears()).toBe(0)
    liveClass.table(id, roundTable.end())
    await expect.poll(childSees).toEqual(['320x240', true])
    await expect.poll(teacherHears).toBe(1)
    expect(await classmateGets()).toEqual({ sees: false, hears: false })

    // The picture in a window of its own, until it is dropped where it came from.
    await page.locator('.small').click()
    await page.waitForSelector('.main [title=本地摄像头]')
    await page.locator('.small').click()
    await page.hover('aside header')
    await page.locator('[title=放大画面]').click()
    const enlarged = () => page.evaluate(lookAt, '.frame video')
    await expect.poll(enlarged).toEqual(['320x240', true])
    await picture(page, `class-media-enlarged-${model}`)
    // Starts in the middle of the 1280 by 720 screen and drags the frame to the left, away from
    // the side bar. It has to stay open there.
    await page.mouse.move(640, 360)
    await page.mouse.down()
    await page.mouse.move(300, 380, { steps: 4 })
    await page.mouse.up()
    expect((await enlarged())[0]).toBe('320x240')

    liveClass.setRoom(id, { screenShareList: [id] })
    await sees(page, '老师已经开启屏幕分享模式')
    await page.waitForFunction(() => !document.querySelector('aside.shown'))
    await expect.poll(() => page.evaluate(lookAt, '.layer video')).toEqual(['320x240', true])
    await picture(page, `class-media-shared-${model}`)
    liveClass.setRoom(id, { screenShareList: [] })
    await page.waitForSelector('aside.shown')
    // Sharing hid the side bar and the frame; both return without another click.
    await expect.poll(enlarged).toEqual(['320x240', true])
    // Where it was left.
    await page.mouse.move(300, 380)
    await page.mouse.down()
    await page.mouse.move(1000, 300, { steps: 4 })
    await page.mouse.up()
    await page.waitForFunction(() => !document.querySelector('.frame'))

    // The way back is blocked before the connection is dropped. The other way round the page could
    // be in the room again before the loss shows.
    const away = control.disturb(mediaRoomPath, { cut: true })
    rtc.drop(student)
    await page.waitForFunction(() => !document.querySelector('.status.CONNECTED'))
    // Chat does not go through the media room and must work while that is cut off.
    messaging.write(teacher, student, '看得到我吗？')
    await sees(page, '看得到我吗？')
    // Nobody would see the screen, and the teacher is told.
    const refused = refusals()
    command({ type: 'SWITCH_STREAM', value: 'screen' })
    // Compared with the number before, because a slow screen may have caused refusals earlier.
    await expect.poll(refusals).toBe(refused + 1)
    if (model === 'web') {
      // So late that the entry has failed, and the next one is on its way.
      await page.evaluate(advanceClock, 10_000)
      await new Promise(done => setTimeout(done, 4000))
    }
    await picture(page, `class-media-lost-${model}`)
    // From here the page must find its way back by itself, with picture and voice in both
    // directions.
    away()
    await expect.poll(teacherSees).toEqual(['320x240', true])
    await expect.poll(childSees).toEqual(['320x240', true])
    await expect.poll(childHears).toBe(1)
    await sees(page, '在线')

    liveClass.setStatus(id, { teacherCameraSetTopStatus: true })
    await sees(page, '老师已经开启屏幕分享置顶模式')
    const pinned = () => page.evaluate(lookAt, '.layer video')
    await expect.poll(pinned).toEqual(['320x240', true])
    await picture(page, `class-media-pinned-${model}`)

    command({ type: 'CLASS_OVER' })
    await page.waitForFunction(() => !document.querySelector('aside'))
    await expect.poll(live).toBe(0)
    // Shows that tracks were opened and remembered; with an empty list the count of live ones
    // would be 0 as well.
    expect(await page.evaluate(() => tracks.length)).toBeGreaterThan(4)
    // What the browser says of refused and broken connections.
    const isExpected = (error: string) => error.includes(mediaRoomPath) || error.includes('CLOSING or CLOSED')
    expect(app.errors.splice(0).filter(error => !isExpected(error))).toEqual([])
  },
)

test.for(['web', 'electron'] as const)(
  'whoever takes over the lesson is seen and heard in the place of the first teacher (%s)',
  async (model, { service, startApp, open }) => {
    const { classEntry, liveClass, messaging, rtc } = service.control.areas
    classEntry.client_config.trtc_model = model
    const app = await startApp({ screen: [1366, 681] })
    const { id, page, teacherPage, room } = await startClass({ service, app, open })
    const childSees = () => page.evaluate(lookAt, model === 'web' ? '[title=教师摄像头]' : '.main video')
    const childHears = () => page.evaluate(countVoices)
    await expect.poll(childSees).toEqual(['320x240', true])
    const other = await open('test/pages/teacher.html')
    // The page's own script sets `person`, so entering has to wait for it.
    await other.waitForFunction(() => 'person' in globalThis)
    await other.evaluate((entry: RoomEntry) => person.enter(entry), rtc.entry('t-302', room))
    await other.waitForSelector(`#video-u-${id}`)
    // The second teacher is in the room already, but the child goes on hearing one voice.
    await expect.poll(childHears).toBe(1)

    const first = { ...profile }
    // `profile` is shared by whatever imports it. It is put back even if the test fails, or later
    // tests would meet teacher 302.
    onTestFinished(() => void Object.assign(profile, first))
    Object.assign(profile, { id: 302, name: '小象老师' })
    messaging.write('t-302', `u-${id}`, '我来带大家上课')
    await sees(page, '我来带大家上课')
    // With the first teacher gone, the picture and voice that follow can only come from the
    // second.
    await teacherPage.close()
    await expect.poll(childSees).toEqual(['320x240', true])
    await expect.poll(childHears).toBe(1)
    liveClass.setStatus(id, { teacherCameraSetTopStatus: true })
    await expect.poll(() => page.evaluate(lookAt, '.layer video')).toEqual(['320x240', true])
    await picture(page, `class-media-other-teacher-${model}`)
  },
)

test('a classmate who offers connections without end cuts nobody off', async ({
  service,
  startApp,
  open,
}) => {
  const { control } = service
  const { rtc } = control.areas
  const app = await startApp({ screen: [1280, 720], errorsExpected: true })
  const { id, page, teacherPage, classmatePage, room } = await startClass({ service, app, open })
  const student = `u-${id}`
  const teacherSees = () => teacherPage.evaluate(lookAt, `#video-${student}`)
  const childSees = () => page.evaluate(lookAt, '[title=教师摄像头]')
  await expect.poll(teacherSees).toEqual(['320x240', true])
  await expect.poll(childSees).toEqual(['320x240', true])

  // Made in a page because Node has no `RTCPeerConnection`. One description serves for the 600
  // offers, which differ in their connection number.
  const description = await classmatePage.evaluate(async () => {
    const connection = new RTCPeerConnection()
    connection.addTransceiver('video', { direction: 'recvonly' })
    return connection.createOffer()
  })
  const auth = rtc.entry(classmate, room)
  const program = io(service.origin, { path: mediaRoomPath, transports: ['websocket'], auth })
  // Waits for the list of members, so that the offers are sent from inside the room.
  await new Promise<unknown>(done => program.once('members', done))
  const answered: string[] = []
  // Signals without a description are no answers and are left out.
  program.on('signal', (_from, { connection, description }) => description && answered.push(connection))
  // More than a browser has room for.
  for (let connection = 0; connection < 600; connection++)
    program.emit('signal', { to: student, connection: String(connection), description })
  await expect.poll(() => answered.at(-1)).toBe('599')
  program.close()

  // Dropping the teacher forces new connections between teacher and child. They would fail if the
  // 600 offers still used up what the browser can open.
  const away = control.disturb(mediaRoomPath, { cut: true })
  rtc.drop(teacher)
  await expect.poll(() => teacherPage.evaluate(name => person.sendsOf(name), student)).toEqual([])
  away()
  await expect.poll(() => teacherPage.evaluate(name => person.sendsOf(name), student)).not.toEqual([])
  await expect.poll(teacherSees).toEqual(['320x240', true])
  await expect.poll(childSees).toEqual(['320x240', true])
})
