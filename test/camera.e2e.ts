/*
 * Checks the camera provider and its place on the stage with a canvas standing in for the device.
 * `showScene` replaces `getUserMedia` in the page and remembers the streams it hands out, so
 * `states()` can tell whether their tracks were stopped. It has to run before the camera is
 * switched on. Pictures are judged by the colours at a few points.
 */
import type { IdePage } from '#ide/gui/page'
import type { CameraProvider } from '#ide/gui/stage/camera'
import type { RenderWebGL } from '#ide/render/renderer'
import { projectOpen } from '#test/harness/class-ide'
import { expect, picture, test } from '#test/harness/test'

declare const camera: CameraProvider
declare const store: NonNullable<IdePage['store']>

/** Runs in the page: a camera that sees red to the left of the middle and blue to the right, between black edges. */
function showScene() {
  const scene = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const context = scene.getContext('2d')!
  // Black goes first over the whole width, then red over 160 to 320 and blue over 320 to 480.
  // Painted last, black would cover both.
  const paint = () => {
    for (const [color, x, width] of [
      ['black', 0, 640],
      ['red', 160, 160],
      ['blue', 320, 160],
    ] as const) {
      context.fillStyle = color
      context.fillRect(x, 0, width, 480)
    }
  }
  const streams: MediaStream[] = []
  // Each request gets a stream of its own. The repainting goes on because a canvas stream yields a
  // new frame when its canvas is drawn on.
  navigator.mediaDevices.getUserMedia = async () => {
    const stream = scene.captureStream(10)
    setInterval(paint, 50)
    streams.push(stream)
    return stream
  }
  Object.assign(globalThis, { states: () => streams.map(stream => stream.getTracks()[0]!.readyState) })
}

test('the camera gives pictures of the wished size, and is free when nobody wants them', async ({ open }) => {
  const page = await open('test/pages/camera.html')
  await page.evaluate(showScene)

  await page.evaluate(() => camera.enableVideo())
  await page.waitForFunction(() => camera.videoReady, { polling: 100 })
  const frames = await page.evaluate(() => {
    // A 60 by 90 picture needs the middle 320 of the scene's 640 columns, which cuts off the black
    // edges. Column 2 then comes from about x = 171, red, and column 57 from x = 464, blue. Were
    // the scene squeezed instead, column 2 would come from about x = 21 and be black.
    const request = { dimensions: [60, 90], format: 'image-data', cacheTimeout: 60_000 } as const
    const plain = camera.getFrame(request) as ImageData
    const mirrored = camera.getFrame({ ...request, mirror: true }) as ImageData
    const colors = ({ data, width }: ImageData) =>
      [2, 57].map(x => {
        // Four bytes make a pixel, and row 45 is the middle one: column 2 starts at byte (45 * 60
        // + 2) * 4 = 10808.
        const [red, , blue] = data.subarray((45 * width + x) * 4)
        return red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'black'
      })
    // The same object must come back within the cache time, even though a mirrored picture was
    // asked for in between.
    const isKept = camera.getFrame(request) === plain
    return { size: [plain.width, plain.height], isKept, colors: [plain, mirrored].map(colors) }
  })
  expect(frames).toEqual({
    size: [60, 90],
    isKept: true,
    colors: [
      ['red', 'blue'],
      ['blue', 'red'],
    ],
  })

  // The second permission comes only after the camera was given up.
  await page.evaluate(async () => {
    camera.disableVideo()
    const opening = camera.enableVideo()
    camera.disableVideo()
    await opening
  })
  // One stream from the first switching on and one from the request that was overtaken; both must
  // be stopped, or the camera's light would stay on.
  expect(await page.evaluate('states()')).toEqual(['ended', 'ended'])
  expect(
    await page.evaluate(() => [camera.enabled, camera.getFrame({ dimensions: [9, 9], format: 'canvas' })]),
  ).toEqual([false, null])
})

test('where another program has taken the first camera, the next one gives the pictures', async ({
  open,
}) => {
  const page = await open('test/pages/camera.html')
  await page.evaluate(showScene)
  const asked = await page.evaluate(async () => {
    const { mediaDevices } = navigator
    const devices = ['taken', 'free'].map(id => ({ kind: 'videoinput', label: id, deviceId: id }))
    mediaDevices.enumerateDevices = async () => devices as MediaDeviceInfo[]
    const asked: unknown[] = []
    // Taken before the replacement below, which would otherwise call itself.
    const openScene = mediaDevices.getUserMedia
    mediaDevices.getUserMedia = async wanted => {
      asked.push(wanted!.video)
      if (!JSON.stringify(wanted).includes('free')) throw new DOMException('in use', 'NotReadableError')
      return openScene()
    }
    await camera.enableVideo()
    return asked
  })
  await page.waitForFunction(() => camera.videoReady)
  const size = { width: { ideal: 640 }, height: { ideal: 480 } }
  // First a wish without a device, then the listed cameras in turn. The refusal of 'taken' must
  // not end the search.
  expect(asked).toEqual([
    size,
    { ...size, deviceId: { exact: 'taken' } },
    { ...size, deviceId: { exact: 'free' } },
  ])
})

test("the camera's picture lies over the backdrop, and under pen and sprites", async ({ open }) => {
  const page = await open('static/ide/index.html')
  await projectOpen(page)
  await page.evaluate(showScene)
  await page.evaluate(() => {
    const { vm } = store.getState().scratchGui
    const renderer = vm!.renderer as RenderWebGL
    const pen = renderer.createPenSkin()
    renderer.updateDrawableProperties(renderer.createDrawable('pen')!, { skinId: pen })
    Object.assign(globalThis, {
      // Draws the pen line anew each time, because `stopAll` at the end wipes it along with the
      // camera.
      switchOn: async () => {
        vm!.runtime.start()
        renderer.penLine(pen, { color4f: [0, 1, 0, 1], diameter: 20 }, -200, 100, -50, 100)
        await vm!.runtime.ioDevices.video!.enableVideo()
      },
      /** The colours of backdrop, pen and sprite; the last one stands in the middle. */
      colors: () => {
        // Stage points count from the middle with y upwards, canvas points from the top left
        // corner. (-100, 100) lies at 0.396 of the width and 0.361 of the height, on the pen's
        // line.
        const { clientWidth, clientHeight } = renderer.canvas
        return [
          [-100, -200],
          [-100, 100],
          [0, 0],
        ].map(([x, y]) => {
          const { color } = renderer.extractColor(
            clientWidth * (0.5 + x! / 960),
            clientHeight * (0.5 - y! / 720),
            1,
          )
          return color.r > 200 && color.g < 60 ? 'red' : color.g > 200 && color.r < 60 ? 'green' : 'other'
        })
      },
    })
  })
  const colors = () => page.evaluate('colors()')
  expect(await colors()).toEqual(['other', 'other', 'other'])
  await page.evaluate('switchOn()')
  // Red has replaced the backdrop, while the line and the sprite still cover the camera's picture.
  await expect.poll(colors).toEqual(['red', 'green', 'other'])
  await picture(page, 'camera-on-stage')

  // Changing the stage's shape must stop the camera but leave the pen's line, so the second point
  // stays green.
  await page.evaluate(() => store.getState().scratchGui.vm!.setStageMode('portrait'))
  expect(await page.evaluate('states()')).toEqual(['ended'])
  await expect.poll(colors).toEqual(['other', 'green', 'other'])
  await page.evaluate(() => store.getState().scratchGui.vm!.setStageMode('landscape_4_3'))
  await page.evaluate('switchOn()')
  await expect.poll(colors).toEqual(['red', 'green', 'other'])
  await page.evaluate(() => store.getState().scratchGui.vm!.stopAll())
  // Two entries, one for each `switchOn`.
  expect([await page.evaluate('states()'), await colors()]).toEqual([
    ['ended', 'ended'],
    ['other', 'other', 'other'],
  ])
})
