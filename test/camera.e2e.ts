import type { CameraProvider } from '#ide/gui/stage/camera'
import { expect, test } from '#test/harness/test'

declare const camera: CameraProvider

test('the camera gives pictures of the wished size, and is free when nobody wants them', async ({ open }) => {
  const page = await open('test/pages/camera.html')
  // A camera that sees red to the left of the middle and blue to the right, between black edges.
  await page.evaluate(() => {
    const scene = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const context = scene.getContext('2d')!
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
    navigator.mediaDevices.getUserMedia = async () => {
      const stream = scene.captureStream(10)
      setInterval(paint, 50)
      streams.push(stream)
      return stream
    }
    Object.assign(globalThis, { states: () => streams.map(stream => stream.getTracks()[0]!.readyState) })
  })

  await page.evaluate(() => camera.enableVideo())
  await page.waitForFunction(() => camera.videoReady, { polling: 100 })
  const frames = await page.evaluate(() => {
    const request = { dimensions: [60, 90], format: 'image-data', cacheTimeout: 60_000 } as const
    const plain = camera.getFrame(request) as ImageData
    const mirrored = camera.getFrame({ ...request, mirror: true }) as ImageData
    const colors = ({ data, width }: ImageData) =>
      [2, 57].map(x => {
        const [red, , blue] = data.subarray((45 * width + x) * 4)
        return red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'black'
      })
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
  expect(await page.evaluate('states()')).toEqual(['ended', 'ended'])
  expect(
    await page.evaluate(() => [camera.enabled, camera.getFrame({ dimensions: [9, 9], format: 'canvas' })]),
  ).toEqual([false, null])
})
