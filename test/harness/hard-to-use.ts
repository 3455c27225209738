/*
 * Looks in rendered pages for pale or small letters and for small press targets, and reports them
 * as lines of text. `measure` runs inside each frame, so it may use nothing from this module: the
 * selectors of `fixed` reach it joined into one argument. It first walks the texts, with a style
 * sheet added for the time being, then the controls without it. `hardToUse` gathers the results of
 * the frames, and `noteLook` writes them beside a screenshot when a folder is set.
 */
import { appendFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Frame, Page } from 'puppeteer-core'

/** What keeps its colours and sizes, whatever the measure says. */
export const fixed: Record<string, string> = {
  '.blocklySvg, .blocklyWidgetDiv, .blocklyDropDownDiv, .blocklyTooltipDiv':
    'a block has the colour of its category in every lesson, and letters as large as the zoom makes them',
  '[data-monitor]': 'a value on the stage has the colour of its block, and the size of the stage',
  '.strip [data-name]': 'a classmate without a picture has a colour by chance',
  '[class*=_placeholder_]': 'a tile that is being dragged leaves only its shadow behind',
  '[class*=-enter-active], [class*=-leave-active]':
    'what is still coming or going has other sizes in a moment',
  '.ace_editor': 'each theme of the code editor has its own colours, and the student sets the size',
}

export interface Hardship {
  fault: 'contrast' | 'letters' | 'target'
  /** Contrast to 1, or pixels. */
  value: number
  /** Text or name, and where it stands. */
  where: string
}

/** Where a child would read or press with effort: pale or small letters, small targets. Runs in a page. */
function measure(keeps: string): Hardship[] {
  type Colour = [red: number, green: number, blue: number, opacity: number]
  // Keyed by fault and place, so equal finds, as from the rows of a list, are told once, with the
  // last value.
  const found = new Map<string, Hardship>()
  const canvas = Object.assign(document.createElement('canvas'), { width: 1, height: 1 })
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  const known = new Map<string, Colour>()
  const colour = (text: string) => {
    const seen = known.get(text)
    if (seen) return seen
    // Without clearing, a translucent colour would mix with the one read before. Painting and
    // reading a pixel turns whatever notation the browser accepts into bytes.
    context.clearRect(0, 0, 1, 1)
    context.fillStyle = text
    context.fillRect(0, 0, 1, 1)
    const [red, green, blue, opacity] = context.getImageData(0, 0, 1, 1).data
    const read: Colour = [red!, green!, blue!, opacity! / 255]
    known.set(text, read)
    return read
  }
  // Half-transparent white over solid black gives 127.5 for each part and opacity 1. Where both
  // are clear, dividing by 1 instead of 0 avoids NaN.
  const over = (upper: Colour, lower: Colour): Colour => {
    const share = lower[3] * (1 - upper[3])
    const opacity = upper[3] + share
    const mix = (part: 0 | 1 | 2) => (upper[part] * upper[3] + lower[part] * share) / (opacity || 1)
    return [mix(0), mix(1), mix(2), opacity]
  }
  const light = (own: Colour) => {
    const [red, green, blue] = own.slice(0, 3).map(value => {
      const part = value / 255
      return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
    })
    return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
  }
  // Runs from 1 for equal colours to 21 for black on white: 1.05 / 0.05. Opacity is not
  // considered, so colours must be laid over their ground before.
  const contrast = (one: Colour, other: Colour) => {
    const [dark, bright] = [light(one), light(other)].toSorted((a, b) => a - b)
    return (bright! + 0.05) / (dark! + 0.05)
  }
  /** Every colour that an element paints, or nothing for a picture. */
  const paints = (element: Element): Colour[] | undefined => {
    if (element.closest('svg') || /^(img|video|canvas|iframe)$/i.test(element.tagName)) return undefined
    const { backgroundColor, backgroundImage } = getComputedStyle(element)
    if (backgroundImage.includes('url(')) return undefined
    // The lowest gradient is the ground; those above it are dots and lights.
    const ground = backgroundImage.split(/,\s*(?=[a-z-]+-gradient)/).at(-1)!
    // A gradient gives one colour for each stop, since letters may stand on any of them. Without a
    // gradient the list is empty and the background colour counts.
    const stops = ground.match(/(rgba?|color)\([^)]*\)/g) ?? []
    const plain = colour(backgroundColor)
    const painted = stops.map(stop => over(colour(stop), plain))
    // Where it fades, its place counts, as in a picture.
    if (painted.some(([, , , opacity]) => opacity !== painted[0]![3])) return undefined
    return painted.length ? painted : [plain]
  }
  const name = (element: Element) => {
    const label = element.getAttribute('aria-label') ?? element.getAttribute('title')
    const text = (label ?? element.textContent ?? '').trim().slice(0, 16)
    const path = [element.parentElement?.parentElement, element.parentElement, element]
    const places = path.map(
      own => own && own.tagName.toLowerCase() + [...own.classList].map(one => `.${one}`).join(''),
    )
    return `"${text}" ${places.filter(Boolean).join(' > ')}`
  }
  const note = (fault: Hardship['fault'], value: number, element: Element) => {
    const where = name(element)
    found.set(fault + where, { fault, value: Math.round(value * 10) / 10, where })
  }
  const isShown = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) && !element.closest(keeps)

  // What lets the pointer through is seen all the same.
  const touchable = document.createElement('style')
  // `elementsFromPoint` leaves out what has `pointer-events: none`, so such texts and covers would
  // be missed.
  touchable.textContent = '* { pointer-events: auto !important }'
  document.head.append(touchable)
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement!
    if (!texts.currentNode.textContent!.trim() || !isShown(element)) continue
    range.selectNodeContents(texts.currentNode)
    // The first box of the text stands for all of it. A text without boxes gets an empty rectangle
    // and is skipped below.
    const { x, y, width, height } = range.getClientRects()[0] ?? new DOMRect()
    if (width < 2 || height < 2) continue
    const below = document.elementsFromPoint(x + width / 2, y + height / 2)
    // The list runs from the topmost element down. It is empty outside the viewport, so a text
    // that is scrolled away gets -1 and is not judged.
    const own = below.indexOf(element)
    const covered = below
      .slice(0, own)
      .some(one => !element.contains(one) && (paints(one)?.every(([, , , opacity]) => opacity > 0) ?? true))
    if (own < 0 || covered) continue

    const style = getComputedStyle(element)
    const size = Number.parseFloat(style.fontSize)
    if (size < 14) note('letters', size, element)
    const [red, green, blue, alpha] = colour(style.color)
    if (!alpha) continue
    const layers: Colour[][] = []
    let ground: Element | undefined
    let isPicture = false
    // Goes down from the element to the first solid ground. A picture on the way ends the
    // judgement, since its colours are unknown.
    for (const one of below.slice(own)) {
      const colours = paints(one)
      if (!colours) isPicture = true
      if (!colours) break
      layers.push(colours)
      ground = one
      if (colours.every(([, , , opacity]) => opacity > 0.99)) break
    }
    if (isPicture) continue
    // Starts with the lowest layer on white and lays each higher one over every result so far: two
    // layers of three colours make nine grounds. The cut at 64 keeps many gradients from
    // multiplying without end.
    const grounds = layers.reduceRight<Colour[]>(
      (lower, upper) => upper.flatMap(colour => lower.map(ground => over(colour, ground))).slice(0, 64),
      [[255, 255, 255, 1]],
    )
    // What fades together with its ground stays as readable.
    let opacity = 1
    // Opacities multiply up to the ground, which is left out: 0.5 inside 0.8 leaves the letters
    // 0.4.
    for (let one: Element | null = element; one && one !== ground; one = one.parentElement)
      opacity *= Number(getComputedStyle(one).opacity)
    const letters: Colour = [red, green, blue, alpha * opacity]
    const worst = Math.min(...grounds.map(ground => contrast(over(letters, ground), ground)))
    // Large or bold letters may be paler: at 20 pixels and weight 700 the limit is 3, at weight
    // 400 it is 4.5. The 0.05 below forgives rounding, so 4.46 passes and 4.44 is noted as 4.4.
    const isLarge = size >= 24 || (size >= 18.6 && Number(style.fontWeight) >= 700)
    if (worst < (isLarge ? 3 : 4.5) - 0.05) note('contrast', worst, element)
  }
  // Must go before the targets are tried: there it matters what a real press would hit.
  touchable.remove()

  const targets =
    'button, a[href], input, select, textarea, [role=button], [role=option], [role=tab], [role^=menuitem], [role=checkbox], [role=radio], [role=switch]'
  for (const target of document.querySelectorAll<HTMLInputElement>(targets)) {
    const { x, y, width, height } = target.getBoundingClientRect()
    if (!isShown(target) || target.disabled || (width >= 31.5 && height >= 31.5)) continue
    const [middle, centre] = [x + width / 2, y + height / 2]
    // A press on the label of a field counts as one on the field itself.
    const hits = (left: number, top: number) => {
      const hit = document.elementFromPoint(middle + left, centre + top)
      return target.contains(hit) || [...(target.labels ?? [])].some(label => label.contains(hit))
    }
    // A target whose middle is covered or outside the viewport is not judged.
    if (!hits(0, 0)) continue
    // Tries each pixel from 32 before the middle to 31 after it, across and down. A box of 20
    // pixels thus passes if its label or an overflowing child widens what can be pressed to 31
    // both ways.
    const steps = Array.from({ length: 64 }, (_, index) => index - 32)
    const wide = steps.filter(step => hits(step, 0)).length
    const high = steps.filter(step => hits(0, step)).length
    if (Math.min(wide, high) < 31) note('target', Math.min(wide, high), target)
  }
  return [...found.values()]
}

/** What is hard to read or to press on a page and in its frames, but for what is `fixed`. */
export async function hardToUse(page: Page | Frame): Promise<string[]> {
  const frames = 'frames' in page ? page.frames() : [page]
  // A frame that goes away meanwhile counts as one without finds, and does not fail the test.
  const all = await Promise.all(
    frames.map(frame => frame.evaluate(measure, Object.keys(fixed).join()).catch(() => [])),
  )
  return all.flat().map(({ fault, value, where }) => `${fault} ${value}: ${where}`)
}

const folder = process.env.MEASURED
let count = 0

/** With `MEASURED=FOLDER`, every page that a test looks at is measured and drawn there. */
export async function noteLook(page: Page | Frame): Promise<void> {
  if (!folder) return
  const whole = 'frames' in page ? page : page.page()
  mkdirSync(folder, { recursive: true })
  // The process number keeps test processes that share the folder apart. The count rises before
  // the first wait, so looks that overlap get different names too.
  const name = `${process.pid}-${String(count++).padStart(3, '0')}`
  const found = await hardToUse(whole)
  await whole.screenshot({ path: join(folder, `${name}.png`) as `${string}.png` }).catch(() => {})
  appendFileSync(join(folder, 'found.txt'), `${found.map(one => `${name} ${one}\n`).join('')}`)
}
