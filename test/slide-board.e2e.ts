/*
 * Compares pixel for pixel what the slide board paints for a list of entries with what plain
 * canvas calls paint, and checks that typing near the slide's edge does not shift it. Each case
 * pairs a list with the code of its expected picture; the page shows the list, runs the code on a
 * fresh canvas and answers whether both images are equal.
 */
import type { BoardEntry } from '#common/school/slide-board'
import { expect, test } from '#test/harness/test'
import type { SlideBoardPage } from './pages/slide-board'

declare const slideBoard: SlideBoardPage

const look = { color: '#118ab2', size: 6 }
const at = (x: number, y: number) => ({ x, y })
const square: BoardEntry = { method: 'mergeRect', ...look, params: { left: 20, top: 30, w: 200, h: 90 } }
/**
 * Start and end are both 0 here, while the expected picture is a whole ellipse: the sweep has to
 * come from `angle`.
 */
const round = { left: 300, top: 200, h_radius: 80, v_radius: 50, sAngle: 0, eAngle: 0, angle: 2 * Math.PI }
/**
 * The shaft runs from `x3`, `y3` to the tip at `x`, `y`; the other two points are the ends of the
 * head.
 */
const tip = { x: 300, y: 60, x1: 290, y1: 50, x2: 290, y2: 70, x3: 100, y3: 60 }
const clear: BoardEntry = { method: 'clear', color: null, size: null, params: null }

/** What a canvas does for a list, as code. */
const cases: [name: string, entries: unknown[], code: string][] = [
  [
    'a line, whatever its points are called',
    [
      {
        method: 'drawLine',
        ...look,
        params: [
          { begin_point: at(10, 10), controlPoint: at(60, 90), endPoint: at(120, 20) },
          { a: at(120, 20), b: at(180, 10), c: at(200, 80) },
        ],
      },
    ],
    `pen.moveTo(10, 10); pen.quadraticCurveTo(60, 90, 120, 20); pen.stroke()
     pen.beginPath(); pen.moveTo(120, 20); pen.quadraticCurveTo(180, 10, 200, 80); pen.stroke()`,
  ],
  [
    'an ellipse',
    [{ method: 'mergeRound', ...look, params: round }],
    'pen.ellipse(300, 200, 80, 50, 0, 0, 2 * Math.PI); pen.stroke()',
  ],
  ['a rectangle', [square], 'pen.rect(20, 30, 200, 90); pen.stroke()'],
  [
    'an arrow',
    [{ method: 'mergeArrow', ...look, params: tip }],
    `pen.moveTo(100, 60); pen.lineTo(300, 60)
     pen.moveTo(290, 50); pen.lineTo(300, 60); pen.lineTo(290, 70); pen.stroke()`,
  ],
  [
    'a text',
    [{ method: 'fillText', ...look, params: { val: '你好', x: 50, y: 80 } }],
    `pen.font = '19px "微软雅黑", sans-serif'; pen.fillText('你好', 50, 80)`,
  ],
  ['clear in the middle', [square, clear, square], 'pen.rect(20, 30, 200, 90); pen.stroke()'],
  ['clear at the end', [square, clear], ''],
  ['undone behind it', [square], 'pen.rect(20, 30, 200, 90); pen.stroke()'],
  ['nothing', [], ''],
  [
    'what nobody knows',
    [null, 7, { method: 'toString', params: {} }, { method: 'drawLine', params: {} }, square],
    'pen.rect(20, 30, 200, 90); pen.stroke()',
  ],
]

test('a text at the edge of the slide moves nothing', async ({ open }) => {
  const page = await open('test/pages/slide-board.html')
  const corner = () => page.$eval('#cover', cover => cover.getBoundingClientRect().toJSON())
  await page.locator('[title="文本"]').click()
  const { left, top, right, bottom } = await corner()
  // Only 30 pixels are left to the right and 10 below, so a text field has hardly any room here,
  // and focus or typing could make the browser scroll it into view.
  await page.mouse.click(right - 30, bottom - 10)
  await page.waitForFunction(() => document.activeElement?.getAttribute('aria-label') === '文本')
  await page.keyboard.type('小猫小猫小猫')
  expect(await corner()).toMatchObject({ left, top })
})

test('what stands on a slide', async ({ open }) => {
  const page = await open('test/pages/slide-board.html')
  await page.waitForFunction(() => 'slideBoard' in globalThis)
  const same = await page.evaluate(async all => {
    const answers: [string, boolean][] = []
    for (const [name, entries, code] of all) {
      // One board shows all lists in turn, so whatever the former list left behind would spoil the
      // comparison. That is how `[square]` right after `[square, clear]` stands for an undone
      // clear.
      await slideBoard.show({ own: entries as BoardEntry[] })
      const own = [...document.querySelectorAll<HTMLCanvasElement>('canvas:not(#cover)')].at(-1)!
      const wanted = Object.assign(document.createElement('canvas'), { width: 1000, height: 562 })
      // Which characters a font lends depends on the page's language.
      document.body.append(wanted)
      const pen = wanted.getContext('2d')!
      pen.strokeStyle = pen.fillStyle = '#118ab2'
      pen.lineWidth = 6
      new Function('pen', code)(pen)
      // The two strings match only when the size and every pixel do.
      answers.push([name, own.toDataURL() === wanted.toDataURL()])
      wanted.remove()
    }
    return answers
  }, cases)
  // The name travels with the answer, so a failure shows which picture differs.
  expect(same).toEqual(cases.map(([name]) => [name, true]))
})
