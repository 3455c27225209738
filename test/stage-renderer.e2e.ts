import { expect, picture, test } from '#test/harness/test'
import type { StagePage } from './pages/stage-renderer'

declare const stage: StagePage

/** Colours are compared with a tolerance: each graphics card rounds in its own way. */
const near = (...expected: number[]) => expected.map(channel => expect.closeTo(channel, -0.8))
const sky = near(143, 211, 255)
const grass = near(105, 195, 107)
const red = near(230, 76, 60)
const yellow = near(255, 201, 51)
const violet = near(128, 51, 204)
const black = near(0, 0, 0)

test('the stage is drawn, picked, photographed, stamped and resized', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(() => stage.loaded())
  const colors = (...points: [number, number][]) =>
    page.evaluate(points => {
      stage.renderer.draw()
      return points.map(([x, y]) => stage.colorAt(x, y))
    }, points)

  // The backdrop covers the stage, the rocket points up, the grid lies over all of it.
  expect(
    await colors([-238, 178], [238, -178], [-20, 92], [35, 45], [-90, 60], [119, 49], [-120, 170]),
  ).toEqual([sky, grass, red, sky, yellow, violet, black])
  // The subtitle shows the sun through its box.
  await page.evaluate(() =>
    stage.renderer.updateDrawableProperties(stage.scene.subtitle, { position: [-110, 30] }),
  )
  expect(await colors([-90, 25])).toEqual([near(255 * 0.3, 201 * 0.3, 51 * 0.3)])
  await picture(page, 'stage-renderer')

  const picked = await page.evaluate(() => {
    const { renderer, scene } = stage
    const onOverlap = () => renderer.pick(225, 130)
    const first = onOverlap()
    renderer.setDrawableOrder(scene.sun, Number.POSITIVE_INFINITY, 'sprite')
    return [first === scene.rocket, onOverlap() === scene.sun, renderer.pick(5, 5) === scene.backdrop]
  })
  expect(picked).toEqual([true, true, true])

  // The picture lacks the grid, the page keeps it.
  const [photographed, shown] = await page.evaluate(async () => {
    const { renderer } = stage
    let address = ''
    let second = false
    renderer.takeScreenshot(data => (address = data))
    renderer.takeScreenshot(() => (second = true))
    renderer.draw()
    const onPage = stage.colorAt(-120, 170)
    const image = new Image()
    image.src = address
    await image.decode()
    const copy = stage.paint(480, 360, context => context.drawImage(image, 0, 0))
    const inPicture = [...copy.getContext('2d')!.getImageData(120, 10, 1, 1).data.slice(0, 3)]
    return [second ? [] : inPicture, onPage]
  })
  expect(photographed).toEqual(sky)
  expect(shown).toEqual(black)

  // A stamp looks like the half-transparent sprite that it copies.
  const [sprite, stamp] = await page.evaluate(() => {
    const { renderer, scene, pen } = stage
    renderer.updateDrawableProperties(scene.sun, { position: [150, -130], ghost: 50 })
    renderer.draw()
    const points = [
      [150, -130],
      [115, -150],
      [150, -85],
    ] as const
    const sprite = points.map(([x, y]) => stage.colorAt(x, y))
    renderer.penStamp(pen, scene.sun)
    renderer.updateDrawableProperties(scene.sun, { visible: false })
    renderer.draw()
    return [sprite, points.map(([x, y]) => stage.colorAt(x, y))]
  })
  expect(sprite![0]).toEqual(near((255 + 105) / 2, (201 + 195) / 2, (51 + 107) / 2))
  expect(stamp).toEqual(sprite!.map(color => near(...color)))

  // Wide screen: the backdrop still covers, the drawing is gone, the pen has a new middle.
  await page.evaluate(() => {
    const { renderer, pen, scene } = stage
    renderer.setStageSize(-320, 320, -180, 180)
    renderer.resize(640, 360)
    renderer.canvas.style.width = '640px'
    renderer.updateDrawableProperties(scene.grid, { visible: false })
    renderer.updateDrawableProperties(scene.subtitle, { visible: false })
    renderer.updateDrawableProperties(scene.rocket, { visible: false })
    renderer.penPoint(pen, { color4f: [0.5, 0.2, 0.8, 1], diameter: 20 }, 0, 0)
  })
  expect(await colors([-318, 178], [318, -178], [119, 49], [150, -130], [0, 0], [6, 0], [13, 0])).toEqual([
    sky,
    grass,
    sky,
    grass,
    violet,
    violet,
    sky,
  ])
  await picture(page, 'stage-renderer-wide')
})
