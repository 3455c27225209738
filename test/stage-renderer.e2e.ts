/*
 * Checks the stage renderer in a browser by calling it through the page's global `stage` and
 * comparing colours, sizes and answers with known values. Each test opens a page of its own, so
 * what one changes does not reach the next. Functions given to `evaluate` run inside the page:
 * they see its globals and the arguments handed over, but nothing of this module, and bring back
 * plain data for the expectations. Colours are read in the same task as the drawing, and several
 * tests wrap a WebGL method to count or measure what the renderer does.
 */
import type { PenLayerSkin } from '#ide/render/pen-layer-skin'
import { expect, test } from '#test/harness/test'
import type { StagePage } from './pages/stage-renderer'

declare const stage: StagePage
/** Counts what the page draws. */
declare let drawn: number

/** Colours are compared with a tolerance: each graphics card rounds in its own way. */
const near = (...expected: number[]) => expected.map(channel => expect.closeTo(channel, -0.8))
/**
 * A precision of -0.8 lets a channel differ by less than 10 to the power of 0.8, halved, about
 * 3.15. For whole values that means 3 steps: 140 passes for 143, 139 does not.
 */
const sky = near(143, 211, 255)
const grass = near(105, 195, 107)
const red = near(230, 76, 60)
const yellow = near(255, 201, 51)
const violet = near(128, 51, 204)
const black = near(0, 0, 0)

test('the stage is drawn, picked, photographed, stamped and resized', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(() => stage.loaded())
  // Points are in stage units, with 0, 0 in the middle and y upwards: -238, 178 lies near the
  // upper left corner.
  const colors = (...points: [number, number][]) =>
    page.evaluate(points => {
      // A frame of its own for the picture, also when the canvas shows the same already: only what this task has drawn
      // can be read.
      stage.renderer.takeScreenshot(() => {})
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
  // Three tenths of the sun's yellow come through, as under black of 70 percent.
  expect(await colors([-90, 25])).toEqual([near(255 * 0.3, 201 * 0.3, 51 * 0.3)])

  const picked = await page.evaluate(() => {
    const { renderer, scene } = stage
    // `pick` counts from the upper left corner of the canvas, so 225, 130 is -15, 50 on the stage,
    // where rocket and sun overlap.
    const onOverlap = () => renderer.pick(225, 130)
    const first = onOverlap()
    // Infinity puts the sun in front of the other sprites, so the same point must then answer with
    // the sun instead of the rocket.
    renderer.setDrawableOrder(scene.sun, Number.POSITIVE_INFINITY, 'sprite')
    return [first === scene.rocket, onOverlap() === scene.sun, renderer.pick(5, 5) === scene.backdrop]
  })
  expect(picked).toEqual([true, true, true])

  // The dragged sprite and the colour under the pointer, as pictures around it.
  const extracted = await page.evaluate(() => {
    const { renderer, scene } = stage
    const debug = stage.paint(1, 1, () => {})
    // The canvas starts at 1 by 1, so its width of 40 at the end shows that the extraction has
    // drawn on it, at twice the radius of 20.
    renderer.setDebugCanvas(debug)
    const { width, height, scratchOffset, x, y } = renderer.extractDrawable(scene.rocket, 225, 130)!
    const { r, g, b } = renderer.extractColor(150, 130, 20).color
    return { sprite: [width, height, ...scratchOffset, x, y], color: [r, g, b], debug: debug.width }
  })
  expect(extracted).toEqual({ sprite: [60, 120, -5, 10, 35, 50], color: yellow, debug: 40 })

  // The picture lacks the grid, the page keeps it.
  const [photographed, shown] = await page.evaluate(async () => {
    const { renderer } = stage
    let address = ''
    let second = false
    renderer.takeScreenshot(data => (address = data))
    // Only the first of two requests for a frame is answered. Were the second one called too, the
    // result would be an empty list, which cannot equal the sky.
    renderer.takeScreenshot(() => (second = true))
    renderer.draw()
    // Read before the first `await`, as the canvas need not keep its drawing once this task has
    // ended.
    const onPage = stage.colorAt(-120, 170)
    const image = new Image()
    image.src = address
    await image.decode()
    const copy = stage.paint(480, 360, context => context.drawImage(image, 0, 0))
    // Pixel 120, 10 of the picture is the point -120, 170 of the stage, where the page shows a
    // black line of the grid.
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
    // Stamped while the sprite still stands there; hiding it afterwards leaves nothing but the
    // stamp at the same three points.
    renderer.penStamp(pen, scene.sun)
    renderer.updateDrawableProperties(scene.sun, { visible: false })
    renderer.draw()
    return [sprite, points.map(([x, y]) => stage.colorAt(x, y))]
  })
  // Half yellow and half grass, 180, 198, 79. The first point is checked against numbers, as two
  // equal but wrong pictures would pass the comparison below.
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
    // With a diameter of 20 the dot reaches 10 units from the middle: 6, 0 is still violet, 13, 0
    // is sky again.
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

  // A vector backdrop keeps its own size, whatever stood there before.
  await page.evaluate(() => {
    const { renderer, scene } = stage
    const skinId = renderer._allDrawables[scene.rocket]!.skin!.id
    renderer.updateDrawableProperties(scene.backdrop, { skinId })
  })
  expect(await colors([-56, 18], [-70, 22])).toEqual([red, near(255, 255, 255)])

  // A stop clears the drawing but not the camera's layer, and the next project keeps both, also on a screen
  // with twice the pixels.
  const layers = await page.evaluate(() => {
    const { renderer, pen, place, paint } = stage
    renderer.resize(1280, 720)
    const camera = renderer.createPenSkin()
    place('video', camera)
    const frame = paint(640, 360, context => context.fillRect(0, 0, 640, 360))
    const showFrame = () => (renderer._allSkins[camera] as PenLayerSkin).drawStamp(frame, -320, 180)
    showFrame()
    // Resets the pen's layer while the camera's black frame has to stay, which the read at the
    // middle shows.
    renderer.penLayerReset()
    renderer.draw()
    const afterStop = stage.colorAt(0, 0)
    renderer.clearSkin()
    renderer.penPoint(pen, { color4f: [1, 0, 0, 1], diameter: 20 }, 100, 0)
    // The camera's frame is drawn after the pen's dot and still must not cover it, for its layer
    // lies behind.
    showFrame()
    renderer.draw()
    return [afterStop, stage.colorAt(0, 0), stage.colorAt(100, 0)]
  })
  expect(layers).toEqual([black, black, near(255, 0, 0)])

  // The graphics card may take the context away at any time; the page hears of it and reloads.
  const answer = await page.evaluate(async () => {
    const { renderer, pen, scene, paint, place } = stage
    // The event of the loss comes in a later task, so the calls below meet a lost context before
    // the page has heard of it. Each must return without throwing, and the question at the end has
    // to answer false.
    renderer.gl.getExtension('WEBGL_lose_context')!.loseContext()
    const skin = renderer.createBitmapSkin(paint(10, 10, () => {}))
    const sprite = place('sprite', skin)
    renderer.setStageSize(-240, 240, -180, 180)
    renderer.penLine(pen, {}, 0, 0, 10, 10)
    renderer.penStamp(pen, sprite)
    renderer.penClear(renderer.createPenSkin())
    renderer.extractDrawable(scene.sun, 10, 10)
    renderer.extractColor(10, 10, 20)
    renderer.draw()
    renderer.destroySkin(skin)
    return renderer.isTouchingColor(scene.sun, [0, 0, 0])
  })
  expect(answer).toBe(false)
})

/** What the page shows by itself would take part in every answer. */
const hideScene = () => {
  for (const id of Object.values(stage.scene)) stage.renderer.updateDrawableProperties(id, { visible: false })
}

test('processor and graphics card see the same', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(hideScene)

  // Every effect, alone and together, on a turned and stretched bitmap and SVG picture.
  const unlike = await page.evaluate(async () => {
    const { renderer, place, paint, loaded } = stage
    const key = paint(120, 80, context => {
      context.fillStyle = '#0a7cc8'
      context.fillRect(10, 30, 100, 20)
      context.arc(40, 40, 30, 0, 2 * Math.PI)
      context.fill()
      context.clearRect(50, 30, 12, 30)
    })
    const kite =
      '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><path fill="#e83" d="M5 5L115 20L70 75L60 35L20 70Z"/></svg>'
    const properties = { position: [13.5, -20.25], direction: 33, scale: [150, -90] }
    const ids = [
      place('sprite', renderer.createBitmapSkin(key), properties),
      place('sprite', renderer.createSVGSkin(kite), properties),
    ]
    await loaded()
    // Named in full in each round, so no effect of the round before stays on.
    const none = { mosaic: 0, pixelate: 0, whirl: 0, fisheye: 0, color: 0, brightness: 0 }
    const effects = [
      {},
      { mosaic: 20 },
      { pixelate: 100 },
      { whirl: 200 },
      { fisheye: 150 },
      { fisheye: -60 },
      { color: 70 },
      { brightness: -40 },
      { mosaic: 15, pixelate: 40, whirl: -90, fisheye: 30, color: -30, brightness: 20 },
    ]
    // 12 960 square units. More than a tenth must be opaque, so that two empty pictures do not
    // pass as alike, and fewer than 130 pixels may differ in outline or in colour.
    const pictureArea = 120 * 1.5 * 80 * 0.9
    const color = new Uint8ClampedArray(4)
    return effects.flatMap(effect =>
      ids.flatMap(id => {
        renderer.updateDrawableProperties(id, { ...none, ...effect })
        const { left, top } = renderer.getBounds(id).snapOutwards()
        const { data, width, height } = renderer.extractDrawable(id, 0, 0)!
        const drawable = renderer._allDrawables[id]!
        const count = { opaque: 0, otherOutline: 0, otherColor: 0 }
        for (let index = 0; index < width * height; index++) {
          // Asked at the middle of the pixel, with y falling as the rows go down: the third pixel
          // of the second row lies at left + 2.5, top - 1.5.
          const x = left + (index % width) + 0.5
          const y = top - Math.floor(index / width) - 0.5
          const [red, green, blue, alpha] = data.subarray(4 * index, 4 * index + 4)
          if (alpha! > 0) count.opaque++
          if (alpha! > 0 !== drawable.isOpaqueAt(x, y)) count.otherOutline++
          drawable.sampleColor(x, y, color)
          const differences = [red! - color[0]!, green! - color[1]!, blue! - color[2]!].map(Math.abs)
          // Colours are compared at full alpha only, which leaves out the half-transparent rim,
          // and a channel may be off by 8.
          if (alpha === 255 && Math.max(...differences) > 8) count.otherColor++
        }
        const isAlike =
          count.opaque > pictureArea / 10 &&
          count.otherOutline < pictureArea / 100 &&
          count.otherColor < pictureArea / 100
        return isAlike ? [] : [{ ...effect, ...count }]
      }),
    )
  })
  expect(unlike).toEqual([])

  // The same scene small (a matter for the processor) and large (mostly for the graphics card).
  const answers = await page.evaluate(() => {
    const { renderer, place, paint } = stage
    for (const drawable of renderer._allDrawables)
      if (drawable) renderer.updateDrawableProperties(drawable.id, { visible: false })
    const square = (...fills: [string, number, number, number, number][]) =>
      renderer.createBitmapSkin(
        paint(40, 40, context => {
          for (const [style, ...box] of fills) {
            context.fillStyle = style
            context.fillRect(...box)
          }
        }),
      )
    // Red lies at the top, under the blue half of the sprite; white at the bottom, under the green half.
    const ground = place(
      'sprite',
      square(['#404040', 0, 0, 40, 40], ['#f03020', 4, 4, 8, 8], ['#fff', 28, 28, 8, 8]),
    )
    const sprite = place('sprite', square(['#0000ff', 0, 0, 20, 40], ['#00c000', 20, 0, 20, 40]))
    const red = [0xf0, 0x30, 0x20]
    const blue = [0, 0, 255]
    // One colour asks whether the sprite touches it, two ask whether the part of the sprite in the
    // second colour does. A colour matches within a small range: 0xf7 still counts as the 0xf0 of
    // the ground and 0xf8 no longer, and 1, 1, 254 finds the blue part. The sprite's own blue
    // alone is not found, as a sprite does not touch itself.
    const questions: [color: number[], mask?: number[]][] = [
      [red],
      [[0xf7, 0x37, 0x27]],
      [[0xf8, 0x30, 0x20]],
      [[255, 255, 255]],
      [[0x40, 0x40, 0x40]],
      [blue],
      [red, blue],
      [red, [1, 1, 254]],
      [red, [0, 0xc0, 0]],
      [
        [255, 255, 255],
        [0, 0xc0, 0],
      ],
      [[255, 255, 255], blue],
    ]
    return [100, 700].map(percent => {
      for (const id of [ground, sprite]) renderer.updateDrawableProperties(id, { scale: [percent, percent] })
      return questions.map(([color, mask]) => renderer.isTouchingColor(sprite, color, mask))
    })
  })
  const expected = [true, true, false, true, true, false, true, true, false, true, false]
  expect(answers).toEqual([expected, expected])
})

test('questions have the same answers on every screen', async ({ open }) => {
  const answersAt = async (deviceScaleFactor: number) => {
    const page = await open('test/pages/stage-renderer.html', {
      before: page => page.setViewport({ width: 1280, height: 800, deviceScaleFactor }),
    })
    await page.evaluate(hideScene)
    return page.evaluate(async () => {
      const { renderer, scene, pen, place, paint, loaded } = stage
      const square = (size: number) =>
        renderer.createBitmapSkin(paint(size, size, context => context.fillRect(0, 0, size, size)))
      const backdrop = paint(480, 360, context => {
        context.fillStyle = '#f00'
        context.fillRect(40, 0, 1, 360)
      })
      // At 0.6 wide the line is thinner than a pixel of the stage, which is where screens of
      // different density could disagree.
      const line = renderer.createSVGSkin(
        '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="99"><path fill="#00f" d="M10 0h.6v99h-.6z"/></svg>',
      )
      // `hideScene` has hidden the pen's layer with the rest, and the stamp and the pen's lines
      // below are looked for in it.
      renderer.updateDrawableProperties(scene.penLayer, { visible: true })
      place('background', renderer.createBitmapSkin(backdrop))
      const drawing = place('sprite', line, { position: [-100, 0] })
      const small = place('sprite', square(4))
      const large = place('sprite', square(250))
      await loaded()
      renderer.draw()
      renderer.penLine(pen, { color4f: [0, 1, 0, 1] }, 0, -99, 0, 99)
      renderer.penLine(pen, { color4f: [0, 1, 1, 1] }, -200, 120, 200, 120)
      // The stamp stays at -100 while the sprite itself moves on to 100, so both forms of the same
      // line can be asked about.
      renderer.penStamp(pen, drawing)
      renderer.updateDrawableProperties(drawing, { position: [100, 0], scale: [120, 120] })
      /** Where a sprite that is moved to the right meets the colour, and where it leaves it. */
      const meets = (id: number, color: number[], x: number, y = 0) => {
        const found: number[] = []
        // 130 units to either side are enough for the large square, which reaches 125 from its
        // middle; half steps give 520 places.
        for (let from = x - 130; from < x + 130; from += 0.5) {
          renderer.updateDrawableProperties(id, { position: [from, y] })
          if (renderer.isTouchingColor(id, color)) found.push(from)
        }
        return [found[0], found.at(-1)]
      }
      return {
        backdrop: meets(small, [255, 0, 0], -200),
        drawing: meets(small, [0, 0, 255], 100),
        stamp: meets(small, [0, 0, 255], -100),
        pen: meets(small, [0, 255, 0], 0),
        'a line across': meets(small, [0, 255, 255], 0, 120),
        'the graphics card': meets(large, [0, 255, 0], 0),
      }
    })
  }
  const answers = await answersAt(1)
  // Without this, answers that find nothing on any screen would pass as equal.
  expect(Object.entries(answers).filter(([, [first]]) => first === undefined)).toEqual([])
  for (const scale of [1.25, 1.5, 2]) expect(await answersAt(scale), `at ${scale}`).toEqual(answers)
})

test('an enlarged drawing is touched up to its thinnest part, also after its bounds were asked for', async ({
  open,
}) => {
  const page = await open('test/pages/stage-renderer.html')
  const touched = await page.evaluate(async () => {
    const { renderer, place, paint, loaded } = stage
    const square = renderer.createBitmapSkin(paint(20, 20, context => context.fillRect(0, 0, 20, 20)))
    // The lines are 0.25 wide and lie left of the picture's middle at 20. At 300 percent the first
    // runs from -53.7 to -52.95 and the last ends at -51.15, all within the square from -63 to
    // -43. The block in the middle is out of its reach, so only the line can be touched.
    const antennas = [2.1, 2.4, 2.7].map(x => {
      const parts = `<path d="M18 18h4v4h-4zM${x} 0h.25v40h-.25z"/>`
      return renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40">${parts}</svg>`,
      )
    })
    await loaded()
    return antennas.map(skin => {
      const drawing = place('sprite', skin, { scale: [300, 300] })
      const beside = place('sprite', square, { position: [-53, 0] })
      // The bounds are asked for first, and the drawing must still be looked at finely enough
      // afterwards.
      renderer.getBounds(drawing)
      return renderer.isTouchingDrawables(beside, [drawing])
    })
  })
  expect(touched).toEqual([true, true, true])
})

test('what a drawing touches does not depend on how large it has been', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(hideScene)
  const [first, again] = await page.evaluate(async () => {
    const { renderer, place, paint, loaded } = stage
    // With 6.1 between them, the lines of 0.8 begin at different fractions of a pixel: 0, 6.1,
    // 12.2 and so on.
    const lines = Array.from({ length: 9 }, (_, at) => `<path fill="#f00" d="M${6.1 * at} 0h.8v60h-.8z"/>`)
    const drawing = place(
      'sprite',
      renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60">${lines.join('')}</svg>`,
      ),
    )
    const beside = place(
      'sprite',
      renderer.createBitmapSkin(paint(1, 9, context => context.fillRect(0, 0, 1, 9))),
    )
    await loaded()
    const touched = () =>
      Array.from({ length: 60 }, (_, at) => {
        renderer.updateDrawableProperties(beside, { position: [at - 30, 0] })
        return [
          renderer.isTouchingDrawables(beside, [drawing]),
          renderer.isTouchingColor(beside, [255, 0, 0]),
        ]
      })
    const first = touched()
    renderer.updateDrawableProperties(drawing, { scale: [900, 900] })
    // Asked only for what the questions at 900 percent may leave behind; the answers are not used.
    touched()
    renderer.updateDrawableProperties(drawing, { scale: [100, 100] })
    return [first, touched()]
  })
  // Two lists of nothing but false would be equal as well.
  expect(first.flat()).toContain(true)
  expect(again).toEqual(first)
})

test('the pen’s thinnest lines are full, and questions see each as soon as it is drawn', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const [pale, largest, isSame] = await page.evaluate(() => {
    const { renderer } = stage
    const { gl } = renderer
    const readPixels = gl.readPixels.bind(gl) as (...values: unknown[]) => void
    let read = 0
    // Records the largest area in pixels that is read back at once; width and height are the third
    // and fourth argument.
    gl.readPixels = (...values: unknown[]) => {
      read = Math.max(read, (values[2] as number) * (values[3] as number))
      readPixels(...values)
    }
    const [layer, other] = [renderer.createPenSkin(), renderer.createPenSkin()]
    const pixels = (id: number) => {
      const skin = renderer._allSkins[id]!
      skin.updateSilhouette()
      return skin.silhouette.data
    }
    // The first look may fetch the whole layer and is not to be counted.
    pixels(layer)
    read = 0
    // In steps of many lengths, each of which is looked at.
    const lengths = [1, 2, 3, 7, 20, 100]
    const draw = (id: number, look: () => void) => {
      for (const [index, length] of lengths.entries())
        for (let from = -100; from < 100; from += length) {
          // The last step is cut at 100: with a length of 7 it runs from 96 to 100 instead of 103.
          const to = Math.min(from + length, 100)
          const place = 10 * index
          renderer.penLine(id, {}, from, place, to, place)
          look()
          renderer.penLine(id, {}, place - 200, from, place - 200, to)
          look()
        }
      // The line leaves the stage and the point lies outside it altogether. Both layers get them,
      // and no look follows within `draw`.
      renderer.penLine(id, { diameter: 30 }, -230, 170, 300, 300)
      renderer.penPoint(id, { diameter: 9 }, 500, 0)
    }
    draw(layer, () => pixels(layer))
    // Noted before the next look, which has to fetch the long line of 30 in diameter and may read
    // far more.
    const largest = read
    const seen = pixels(layer)
    // Rows of 480 pixels go down from y 180, four bytes to a pixel, alpha last: the point 0, 0 is
    // byte 346 563.
    const alphaAt = (x: number, y: number) => seen[4 * ((180 - y) * 480 + 240 + x) + 3]
    const pale = lengths.flatMap((length, index) => {
      const along = Array.from({ length: 199 }, (_, at) => at - 99)
      const isFull = (row: (at: number) => number | undefined) => along.every(at => row(at) === 255)
      // A thin line on a whole coordinate lies between two rows of pixels, so either of them may
      // hold it, but one has to be full all along. The ends at -100 and 100 are left out.
      const across = [0, -1].some(beside => isFull(at => alphaAt(at, 10 * index + beside)))
      const up = [0, -1].some(beside => isFull(at => alphaAt(10 * index - 200 + beside, at)))
      return across && up ? [] : [length]
    })
    // Drawn without a look in between, the second layer must end up the same as the first, byte by
    // byte.
    draw(other, () => {})
    const whole = pixels(other)
    return [pale, largest, seen.every((byte, at) => byte === whole[at])]
  })
  expect(pale).toEqual([])
  expect(largest).toBeLessThan(1000)
  expect(isSame).toBe(true)
})

test('SVG pictures, bubbles and subtitles take their sizes', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')

  // Rasters double with the scale at which the picture shows, and never shrink again. Questions have twice as fine ones,
  // each by its own scale.
  const rasters = await page.evaluate(async () => {
    const { renderer, loaded } = stage
    let uploaded = 0
    const { gl } = renderer
    const texImage2D = gl.texImage2D.bind(gl) as (...values: unknown[]) => void
    // An upload notes the width of its canvas. Without a new upload the last width stays, so a
    // repeated number can mean that the raster was kept.
    gl.texImage2D = (...values: unknown[]) => {
      uploaded = (values.at(-1) as HTMLCanvasElement).width
      texImage2D(...values)
    }
    const cases: [width: number, height: number, percents: number[]][] = [
      [100, 50, [100, 149, 250, 400, 100]],
      [256, 100, [10_000]],
      [1100, 50, [400]],
      [8000, 6000, [100]],
    ]
    const widths: [shown: number[], asked: number[]][] = []
    for (const [width, height, percents] of cases) {
      const id = renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="9" height="9"/></svg>`,
      )
      await loaded()
      const skin = renderer._allSkins[id]!
      const shown = percents.map(percent => {
        skin.getTexture([percent, -percent])
        return uploaded
      })
      const asked = percents.map(percent => {
        skin.updateSilhouette([percent, -percent])
        return skin.silhouette.width
      })
      widths.push([shown, asked])
    }
    return widths
  })
  // The factor is the highest power of two within the scale: 149 percent gives 1, 250 gives 2 and
  // 400 gives 4, and questions get twice that. A raster is only doubled while it stays within
  // 2048, so a width of 256 stops there at 10 000 percent and 1100 is not doubled to 2200. A
  // drawing of 8000 comes down to 4096.
  expect(rasters).toEqual([
    [
      [100, 100, 200, 400, 400],
      [200, 200, 400, 800, 200],
    ],
    [[2048], [2048]],
    [[1100], [1100]],
    [[4096], [4096]],
  ])

  const skins = await page.evaluate(async () => {
    const { renderer, loaded } = stage
    const sized =
      '<svg viewBox="-10 -20 60 40" onload="document.title=1"><rect width="20" height="20"/></svg>'
    // Without a size or view box the size comes from the content: 30 by 20 with the middle at 20,
    // 16. With the view box above it is 60 by 40 around 20, 0.
    const plain = '<svg><rect x="5" y="6" width="30" height="20" style="fill:red"/></svg>'
    const [first, second] = [renderer.createSVGSkin(sized), renderer.createSVGSkin(plain)]
    const answers = [first, second].map(id => [
      ...renderer.getSkinSize(id),
      ...renderer.getSkinRotationCenter(id),
    ])
    // The raster of the older text must not win, and a skin that is gone must stay gone.
    const gone = renderer.createSVGSkin(sized)
    const skin = renderer._allSkins[gone]!
    renderer.destroySkin(gone)
    renderer.updateSVGSkin(first, plain)
    await loaded()
    return { answers, updated: renderer.getSkinSize(first), gone: skin.getTexture() ?? null }
  })
  expect(skins).toEqual({
    answers: [
      [60, 40, 20, 0],
      [30, 20, 20, 16],
    ],
    updated: [30, 20],
    gone: null,
  })

  const boxes = await page.evaluate(() => {
    // The builder is given its measuring function, so the sizes below do not depend on the fonts
    // of the machine.
    const builder = (width: number, height: number) =>
      new stage.BubbleSvgBuilder(() => ({ x: 3, y: -4, width, height }))
    const read = (text: string) => {
      const root = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement
      const dots = [...root.querySelectorAll('ellipse[fill=white]')].map(
        dot => `${dot.getAttribute('cx')} ${dot.getAttribute('cy')}`,
      )
      const groups = [...root.querySelectorAll('g[transform]')].map(group => group.getAttribute('transform'))
      return [root.getAttribute('viewBox'), ...groups, ...dots]
    }
    return [
      read(builder(30, 24).buildString('say', '你好', true)),
      read(builder(30, 24).buildString('think', '你好', true)),
      read(builder(30, 24).buildString('think', '你好', false)),
      read(builder(100, 33).buildSubtitleString('a < b & c', 960)),
      read(builder(170, 33).buildSubtitleString('a', 200)),
    ]
  })
  // The measured offset of 3, -4 is taken back: 7 + 3 and 14 - 4 put the text at 10, 10, and a
  // subtitle's at 20, 20. The dots of a thought change sides by mirroring within a width of 70, as
  // 25.25 becomes 44.75. A subtitle is its text plus 40, 140 for 100, but no wider than the given
  // limit, so 170 gives 200 instead of 210.
  expect(boxes).toEqual([
    ['-2 -2 74 60', 'translate(7, 14)'],
    ['-2 -2 74 60', 'translate(7, 14)', '25.25 51.25', '17.5 53.5'],
    ['-2 -2 74 60', 'translate(7, 14)', '44.75 51.25', '52.5 53.5'],
    ['-2 -2 144 89', 'translate(17, 24)'],
    ['-2 -2 204 89', 'translate(17, 24)'],
  ])
})

test('a hidden page is photographed, but draws no frames until it shows again', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(() => stage.loaded())
  await open('test/pages/stage-renderer.html')
  // The default polling waits for animation frames, which a hidden page does not get, hence the
  // interval.
  await page.waitForFunction(() => document.hidden, { polling: 100 })
  const hidden = await page.evaluate(() => {
    const { renderer } = stage
    const { gl } = renderer
    const drawArrays = gl.drawArrays.bind(gl)
    Object.assign(window, { drawn: 0 })
    gl.drawArrays = (...shape) => {
      drawn++
      drawArrays(...shape)
    }
    renderer.draw()
    const drawnUnseen = drawn
    let photo = ''
    renderer.takeScreenshot(address => (photo = address))
    renderer.draw()
    // The photograph has counted as well, so the count starts again before the change that must
    // wait for the page to show.
    drawn = 0
    renderer.updateDrawableProperties(stage.scene.sun, { position: [0, 0] })
    renderer.draw()
    return [drawnUnseen, photo.slice(0, 15)]
  })
  expect(hidden).toEqual([0, 'data:image/jpeg'])
  await page.bringToFront()
  await page.waitForFunction(() => drawn > 0)
})

test('a frame is drawn when it differs, and a kept picture stays as it was', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(() => stage.loaded())
  const [frames, kept] = await page.evaluate(async () => {
    const { renderer, scene, pen } = stage
    const { gl } = renderer
    const clear = gl.clear.bind(gl)
    let cleared = 0
    gl.clear = mask => {
      cleared++
      clear(mask)
    }
    const still = renderer.keepStill()!
    const green = stage.paint(100, 100, context => {
      context.fillStyle = '#0f0'
      context.fillRect(0, 0, 100, 100)
    })
    const sunSkin = renderer._allDrawables[scene.sun]!.skin!.id
    // The order matters, as each change starts from what the ones before have left: the second
    // place equals the first and therefore must not draw. `nothing` and `the same place` are
    // absent from the expected list.
    const changes: Record<string, () => void> = {
      nothing: () => {},
      place: () => renderer.updateDrawableProperties(scene.rocket, { position: [100, 100] }),
      'the same place': () => renderer.updateDrawableProperties(scene.rocket, { position: [100, 100] }),
      effect: () => renderer.updateDrawableProperties(scene.rocket, { ghost: 50 }),
      order: () => renderer.setDrawableOrder(scene.sun, Number.POSITIVE_INFINITY, 'sprite'),
      pen: () => renderer.penLine(pen, { diameter: 3 }, 0, 0, 9, 9),
      costume: () => renderer.updateBitmapSkin(sunSkin, green),
      hidden: () => renderer.updateDrawableProperties(scene.sun, { visible: false }),
      background: () => renderer.setBackgroundColor(0, 0, 1),
      size: () => renderer.resize(240, 180),
    }
    const drawn: string[] = []
    renderer.draw()
    for (const [name, change] of Object.entries(changes)) {
      change()
      cleared = 0
      renderer.requestDraw()
      await new Promise(done => requestAnimationFrame(done))
      if (cleared) drawn.push(name)
      cleared = 0
      // Drawing again without a change must do nothing; otherwise the name turns up with `again`
      // behind it.
      renderer.draw()
      if (cleared) drawn.push(`${name} again`)
    }
    const picture = still()!.getContext('2d')!
    const at = (x: number, y: number) => [...picture.getImageData(x, y, 1, 1).data.slice(0, 3)]
    // The pixels match points of the first test: 220, 88 is -20, 92 on the rocket, 150, 120 is
    // -90, 60 on the sun.
    return [drawn, [at(2, 2), at(120, 10), at(220, 88), at(150, 120), at(478, 358)]]
  })
  expect(frames).toEqual(['place', 'effect', 'order', 'pen', 'costume', 'hidden', 'background', 'size'])
  // Without the grid, the right way up, and before all these changes.
  expect(kept).toEqual([sky, sky, red, yellow, grass])
})

test('who is in front of the camera gets onto no picture of the stage', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const [kept, photographed, shown] = await page.evaluate(async () => {
    const { renderer, place, paint } = stage
    await stage.loaded()
    const camera = renderer.createPenSkin()
    place('video', camera)
    // A black picture over the whole stage plays the camera's part, so a trace of it would show in
    // place of the sky.
    const child = paint(480, 360, context => context.fillRect(0, 0, 480, 360))
    ;(renderer._allSkins[camera] as PenLayerSkin).drawStamp(child, -240, 180)
    const still = renderer.keepStill()!
    const photo = new Image()
    renderer.takeScreenshot(address => (photo.src = address))
    renderer.draw()
    const shown = stage.colorAt(-230, 170)
    await photo.decode()
    const colorOf = (picture: CanvasImageSource) =>
      paint(480, 360, context => context.drawImage(picture, 0, 0))
        .getContext('2d')!
        .getImageData(10, 10, 1, 1)
        .data.slice(0, 3)
    return [still()!, photo].map(picture => [...colorOf(picture)]).concat([shown])
  })
  expect([kept, photographed, shown]).toEqual([sky, sky, black])
})

test('a drawn costume that was never shown is touched in the step that puts it on', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const touched = await page.evaluate(async () => {
    const { renderer, scene, place } = stage
    for (const id of Object.values(scene)) renderer.updateDrawableProperties(id, { visible: false })
    // In the same place, and with the same names for their parts.
    const drawing = (colour: string, x: number) =>
      renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"><linearGradient id="a"><stop stop-color="${colour}"/></linearGradient><rect x="${x}" width="20" height="40" fill="url(#a)"/></svg>`,
      )
    // The strips are 20 wide and stand side by side, so on the stage their middles are at -20, 0
    // and 20, the three places that are asked about.
    const costumes = [drawing('#f00', 0), drawing('#0f0', 20), drawing('#00f', 40)]
    const sprite = place('sprite', costumes[0]!)
    const point = place(
      'sprite',
      renderer.createSVGSkin(
        '<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><path d="M0 0h4v4H0z"/></svg>',
      ),
    )
    await new Promise(done => setTimeout(done, 500))
    return costumes.map(skinId => {
      renderer.updateDrawableProperties(sprite, { skinId })
      return [-20, 0, 20].map(x => {
        renderer.updateDrawableProperties(point, { position: [x, 0] })
        const colours = [
          [255, 0, 0],
          [0, 255, 0],
          [0, 0, 255],
        ]
        const seen = colours.findIndex(colour => renderer.isTouchingColor(point, colour))
        // False without a touch, otherwise the index of the colour, or -1 if it is none of the
        // three: the second costume gives false, 1, false.
        return renderer.isTouchingDrawables(point, [sprite]) && seen
      })
    })
  })
  expect(touched).toEqual([
    [0, false, false],
    [false, 1, false],
    [false, false, 2],
  ])
})

test('drawings that load together see nothing of each other', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const painted = await page.evaluate(async () => {
    const { renderer } = stage
    await stage.loaded()
    const draw = (content: string, width = '20') =>
      renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="20">${content}</svg>`,
      )
    const red = '<path id="a" fill="red" d="M0 0h20v20H0z"/>'
    // Whatever the names of the others' parts have become.
    const stolen = Array.from({ length: 99 }, (_, index) => `<use href="#p${index}-a"/>`).join('')
    // Half of the drawing's own width: alpha 255 at the left and 0 at three quarters, whatever the
    // size of the page around it.
    const half = '<rect width="50vw" height="20"/>'
    // Huge widths, of which 1e999 is infinite as a number, are put in front of the others and must
    // not take their room or hold them up.
    for (const width of ['20', '1e9', '1e999']) draw(red, width)
    const skins = [draw(red), draw(red), draw(stolen), draw(half), draw(red)]
    await new Promise(done => setTimeout(done, 500))
    return skins.map(id => {
      const skin = renderer._allSkins[id]!
      skin.updateSilhouette()
      const { data, width } = skin.silhouette
      return [data[3], data[4 * Math.floor(0.75 * width) + 3]]
    })
  })
  expect(painted).toEqual([
    [255, 255],
    [255, 255],
    [0, 0],
    [255, 0],
    [255, 255],
  ])
})

test('the drawings of a project that has gone keep no others waiting', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const longest = await page.evaluate(async () => {
    const { renderer } = stage
    await stage.loaded()
    const create = () =>
      renderer.createSVGSkin(
        `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path d="M0 0h9v9${'h0'.repeat(5000)}"/></svg>`,
      )
    const gone = Array.from({ length: 100 }, create)
    const lengths: number[] = []
    const { get, set } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!
    // Notes the length of each address that an image is given from here on, and passes it to the
    // real setter.
    Object.defineProperty(HTMLImageElement.prototype, 'src', {
      get,
      set(address: string) {
        lengths.push(address.length)
        set!.call(this, address)
      },
    })
    for (const id of gone) renderer.destroySkin(id)
    create()
    await stage.loaded()
    return Math.max(...lengths)
  })
  // One such drawing has a little over 10 000 characters, the hundred together more than a
  // million.
  expect(longest).toBeLessThan(30_000)
})

test('a kept picture is fetched in the middle of a pen’s lines, and never from a lost WebGL', async ({
  open,
}) => {
  const page = await open('test/pages/stage-renderer.html')
  await page.evaluate(() => stage.loaded())
  const [line, hasPicture] = await page.evaluate(() => {
    const { renderer, pen } = stage
    const black = { color4f: [0, 0, 0, 1], diameter: 20 }
    const still = renderer.keepStill()!
    renderer.penLine(pen, black, -100, 150, -50, 150)
    // Fetching the picture between two lines must not turn the pen's drawing elsewhere; the middle
    // of the second line, 75, 150, is read to show it.
    still()
    renderer.penLine(pen, black, 50, 150, 100, 150)
    renderer.draw()
    const color = stage.colorAt(75, 150)
    const late = renderer.keepStill()!
    // The picture was asked for while WebGL still worked, but once the context is lost it can no
    // longer be fetched and the answer is undefined.
    renderer.gl.getExtension('WEBGL_lose_context')!.loseContext()
    return [color, late() !== undefined]
  })
  expect([line, hasPicture]).toEqual([[0, 0, 0], false])
})

test('an SVG picture is cleaned of all that runs or fetches', async ({ open }) => {
  const page = await open('test/pages/stage-renderer.html')
  const clean = (content: string, root = 'xmlns="http://www.w3.org/2000/svg"') =>
    page.evaluate(text => stage.cleanSvg(text), `<svg ${root}>${content}</svg>`)
  const root = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`

  const harmless =
    '<style>.a{fill:url(#g)}</style><use href="#g"/><image href="data:image/png;base64,AA=="/><path d="M0 0" transform="scale(2)"/>'
  expect(await clean(harmless)).toBe(root(harmless))
  for (const [content, expected] of [
    ['<script>alert(1)</script><g/>', '<g/>'],
    ['<g onload="alert(1)" ONCLICK="x"/>', '<g/>'],
    ['<foreignObject><p xmlns="http://www.w3.org/1999/xhtml">x</p></foreignObject><g/>', '<g/>'],
    ['<a href="javascript:alert(1)"><g/></a>', '<a><g/></a>'],
    ['<image href="https://example.com/a.png"/>', '<image/>'],
    ['<image href="data:image/s&#9;vg+xml,%3Csvg/%3E"/>', '<image/>'],
    ['<g style="mask-image:url(data:image/svg+xml,a)"/>', '<g style="mask-image:none"/>'],
    ['<set attributeName="href" to="https://example.com/"/><g/>', '<g/>'],
    ['<g style="fill:url(https://example.com/a#b)"/>', '<g style="fill:none"/>'],
    ['<g style="mask-image:url(https://example.com/a"/>', '<g style="mask-image:none"/>'],
    ['<style>@import "https://example.com/a.css";.a{fill:red}</style>', '<style>.a{fill:red}</style>'],
    ['<style>@im@import;port "https://example.com/a.css";</style>', '<style/>'],
    ['<style onanimationstart="alert(1)">.a{fill:red}</style>', '<style>.a{fill:red}</style>'],
    ['<text>a\u0001b</text>', '<text>ab</text>'],
  ] as const)
    expect(await clean(content)).toBe(root(expected))

  // Each of seven parts shows the one before ten times.
  const parts = Array.from(
    { length: 7 },
    (_, part) => `<g id="p${part + 1}">${`<use href="#p${part}"/>`.repeat(10)}</g>`,
  )
  // Seven levels of ten make 10 000 000 circles. The namesakes are empty groups with ids that are
  // already taken; a reference goes to the first element with its id, so a count that went by the
  // last one would see nothing to repeat.
  const namesakes = parts.map((_, part) => `<g id="p${part}"/>`)
  for (const more of ['', namesakes.join('')])
    expect(await clean(`<circle id="p0" r="9"/>${parts.join('')}${more}`)).not.toContain('<use')

  // Masks in masks are drawn as often, and so are the others that draw their content again; a drawing's many are not.
  const drawers = { mask: 'mask', clipPath: 'clip-path', pattern: 'fill', marker: 'marker' }
  const prefixed = '@namespace s "http://www.w3.org/2000/svg";'
  for (const [drawer, property] of Object.entries(drawers))
    for (const [refer, sheet] of [
      [(part: number) => `style="${property}:url(#d${part})"`, ''],
      [(part: number) => `class="d${part}"`, (part: number) => `.d${part}{${property}:url('#d${part}')}`],
      [
        (part: number) => `class="d${part}"`,
        (part: number) => `${part ? '' : prefixed}s|path.d${part}{${property}:url(#d${part})}`,
      ],
    ] as const) {
      // Eight levels of ten paths make 100 million drawings; the lowest level refers to a part
      // that does not exist, which ends the chain.
      const levels = Array.from({ length: 8 }, (_, part) => part)
      const nested = levels.map(
        part =>
          `<${drawer} id="d${part}">${`<path d="M0 0h9v9" ${refer(part - 1)}/>`.repeat(10)}</${drawer}>`,
      )
      const rules = sheet && `<style>${levels.map(sheet).join('')}</style>`
      const cleaned = await clean(`${rules}${nested.join('')}<path d="M0 0h9v9" ${refer(7)}/>`)
      expect(cleaned).not.toContain(`<${drawer}`)
    }
  // A pattern may have the content of another one.
  const lent = Array.from(
    { length: 8 },
    (_, part) =>
      `<pattern id="p${part}">${`<path d="M0 0h9v9" fill="url(#q${part - 1})"/>`.repeat(10)}</pattern><pattern id="q${part}" href="#p${part}"/>`,
  )
  // Here q borrows the content of p through `href`, so the nesting has to be followed over that
  // reference too.
  expect(await clean(`${lent.join('')}<path d="M0 0h9v9" fill="url(#q7)"/>`)).not.toContain('<pattern')
  const clipped = Array.from(
    { length: 3000 },
    (_, part) => `<clipPath id="c${part}"><path d="M0 0h9"/></clipPath><g clip-path="url(#c${part})"/>`,
  ).join('')
  // 3000 clip paths, each used once and none inside another, have to stay as they are.
  expect(await clean(clipped)).toBe(root(clipped))

  // Copies of single elements lack declarations, without which the picture would not load at all.
  const undeclared = await clean('<g sodipodi:type="arc"><use xlink:href="#a"/></g>', 'width="5"')
  expect(undeclared).toContain('xlink:href="#a"')
  expect(undeclared).toContain('sodipodi:type="arc"')
})
