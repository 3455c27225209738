/*
 * Paints small pictures inside one page.evaluate call and compares them outside with results
 * written out by hand. The helpers put a shape on a fresh canvas, and `look` or `area` turns it
 * into letters or a box, so that plain strings and numbers travel back from the page. The checks
 * of commits and of saving use the one board of the page instead, so they clear it before they
 * draw.
 */
import { expect, test } from '#test/harness/test'
import type { PaintPage } from './pages/paint'

declare const paint: PaintPage

test('what paints pixels', async ({ open }) => {
  const page = await open('test/pages/paint.html')
  const results = await page.evaluate(() => {
    const { createCanvas, getHitBounds, paper } = paint
    type Draw = (context: CanvasRenderingContext2D) => unknown
    const on = (width: number, height: number, draw: Draw) => {
      const context = createCanvas(width, height).getContext('2d')!
      context.fillStyle = '#f00'
      draw(context)
      return context
    }
    /** A letter for each pixel: "." for none, "r", "g", "b" for whole colours, "?" for all that is mixed. */
    const look = (context: CanvasRenderingContext2D) => {
      const { width, height } = context.canvas
      const { data } = context.getImageData(0, 0, width, height)
      const letters = Array.from({ length: width * height }, (_, index) => {
        // Alpha is looked at first, as a clear pixel counts as none whatever its colour. A
        // half-clear red such as 255,0,0,128 finds no entry and becomes "?".
        const [r, g, b, a] = data.subarray(4 * index, 4 * index + 4)
        if (!a) return '.'
        return { '255,0,0,255': 'r', '0,255,0,255': 'g', '0,0,255,255': 'b' }[[r, g, b, a].join()] ?? '?'
      })
      return Array.from({ length: height }, (_, row) =>
        letters.slice(row * width, (row + 1) * width).join(''),
      )
    }
    const area = (context: CanvasRenderingContext2D) => {
      const { width, height } = context.canvas
      const { x, y, ...size } = getHitBounds(context.getImageData(0, 0, width, height))
      return [x, y, size.width, size.height]
    }

    const fill = (draw: Draw, color: string, all = false) => {
      const context = on(4, 3, draw)
      const run = all ? paint.floodFillAll : paint.floodFill
      const done = run(0, 0, color, context, context)
      return [done, ...look(context)]
    }
    /** Parted by a line that only corners pass. */
    const parted: Draw = context => {
      // The rows become "..r.", ".r..", "r...". From the top left, the clear pixels beyond the
      // line are reached over corners alone, so floodFill must leave them and floodFillAll must
      // not.
      context.fillRect(2, 0, 1, 1)
      context.fillRect(1, 1, 1, 1)
      context.fillRect(0, 2, 1, 1)
    }
    // Red all over, so that the dots expected of it later show that the fill replaces what the
    // target held and takes its shape from the source.
    const target = on(4, 3, context => context.fillRect(0, 0, 4, 3))
    const source = on(4, 3, parted)
    paint.floodFill(0, 0, '#0f0', source, target)

    // Radii of 20 and 10 about 30, 30 give a box of 40 x 20 from 10, 20. An outline 2 thick lies
    // half outside, so it starts at 9, 19 and measures 42 x 22.
    const ellipse = (angle: number, isFilled = true) =>
      on(60, 60, context =>
        paint.drawEllipse(
          {
            position: { x: 30, y: 30 },
            radiusX: 20,
            radiusY: 10,
            matrix: new paper.Matrix().rotate(angle, [0, 0]),
            isFilled,
            thickness: 2,
          },
          context,
        ),
      )

    /** A striped picture of 8 x 8, put on the board in another size or turned. */
    const commit = (change: (raster: paper.Raster) => void) => {
      const stripes = on(8, 8, context => {
        for (let x = 0; x < 8; x += 2) context.fillRect(x, 0, 1, 8)
        context.fillStyle = '#00f'
        for (let x = 1; x < 8; x += 2) context.fillRect(x, 0, 1, 8)
      })
      paint.clearBoard()
      const raster = new paper.Raster(stripes.canvas)
      // A raster is placed by its middle, so 8 x 8 at 10, 10 covers 6 to 14 both ways.
      raster.position = new paper.Point(10, 10)
      change(raster)
      paint.commitSelectionToBitmap(raster, paint.getRaster())
      const part = on(24, 24, context => context.drawImage(paint.getRaster().canvas, 0, 0))
      return { area: area(part), colors: [...new Set(look(part).join(''))].sort().join('') }
    }

    const saved = (draw: Draw, isStage: boolean) => {
      paint.clearBoard()
      draw(paint.paintOn(paint.getRaster()))
      const { image, rotationCenterX, rotationCenterY } = paint.bitmapImage(isStage)
      return [image.width, image.height, rotationCenterX, rotationCenterY]
    }
    const square: Draw = context => context.fillRect(100, 50, 100, 100)

    return {
      fills: {
        sameColor: fill(context => context.fillRect(0, 0, 4, 3), '#f00'),
        otherAlpha: fill(() => {}, '#000')[0],
        corners: fill(parted, '#0f0'),
        all: fill(parted, '#0f0', true),
        closeColor: fill(context => {
          // 248, 10, 0 is near red but not equal to it, so this fill has to go through, unlike
          // that of red on red.
          context.fillStyle = '#f80a00'
          context.fillRect(0, 0, 4, 3)
        }, '#f00'),
        otherTarget: look(target),
      },
      brushes: [1, 2, 3, 5].map(size => area(on(20, 20, context => paint.brushStamp(context, size)(10, 10)))),
      ellipses: [area(ellipse(0)), area(ellipse(90)), area(ellipse(0, false))],
      isWhole: [ellipse(30), ellipse(30, false)].map(context => new Set(look(context).join('')).size),
      rect: look(
        on(8, 6, context =>
          paint.outlineRect(
            { width: 6, height: 4, matrix: new paper.Matrix().translate([4, 3]) },
            1,
            context,
          ),
        ),
      ),
      commits: {
        asItIs: commit(() => {}),
        halved: commit(raster => raster.scale(0.5)),
        narrower: commit(raster => raster.scale(0.5, 1.25)),
        turned: commit(raster => raster.rotate(45)),
        flat: commit(raster => {
          // The first factor is 0, so the picture has no width and its matrix no inverse; nothing
          // may reach the board.
          raster.matrix = new paper.Matrix(0, 0, 0, 1, 10, 10)
        }),
      },
      saved: [saved(square, false), saved(square, true), saved(() => {}, false)],
    }
  })

  expect(results.fills).toEqual({
    sameColor: [false, 'rrrr', 'rrrr', 'rrrr'],
    otherAlpha: true,
    corners: [true, 'ggr.', 'gr..', 'r...'],
    all: [true, 'ggrg', 'grgg', 'rggg'],
    closeColor: [true, 'rrrr', 'rrrr', 'rrrr'],
    otherTarget: ['gg..', 'g...', '....'],
  })
  // A stamp begins half its size, rounded down, before the point: 10 - 2 = 8 for size 5, and 10 -
  // 1 = 9 for both 2 and 3.
  expect(results.brushes).toEqual([
    [10, 10, 1, 1],
    [9, 9, 2, 2],
    [9, 9, 3, 3],
    [8, 8, 5, 5],
  ])
  expect(results.ellipses).toEqual([
    [10, 20, 40, 20],
    [20, 10, 20, 40],
    [9, 19, 42, 22],
  ])
  expect(results.isWhole).toEqual([2, 2])
  // 6 x 4 about 4, 3 runs from 1, 1 to 7, 5. Both end lines are painted, which makes 7 columns and
  // 5 rows.
  expect(results.rect).toEqual(['........', '.rrrrrrr', '.r.....r', '.r.....r', '.r.....r', '.rrrrrrr'])
  // Made smaller both ways, the picture is made anew; else its own pixels are put down.
  expect(results.commits).toEqual({
    asItIs: { area: [6, 6, 8, 8], colors: '.br' },
    halved: { area: [8, 8, 4, 4], colors: '.?' },
    narrower: { area: [8, 5, 4, 10], colors: '.b' },
    turned: { area: expect.anything(), colors: '.br' },
    flat: { area: [0, 0, 0, 0], colors: '.' },
  })
  // The picture is cut to its paint, and its centre is the middle of the board seen from the cut
  // corner: 480 - 100 = 380 and 360 - 50 = 310. The stage keeps the whole board, and an empty
  // board still gives one pixel.
  expect(results.saved).toEqual([
    [100, 100, 380, 310],
    [960, 720, 480, 360],
    [1, 1, 0, 0],
  ])
})
