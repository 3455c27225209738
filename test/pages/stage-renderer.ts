/*
 * Builds a fixed scene on a 480 by 360 stage and puts it on `window` as `stage`, together with the
 * renderer and helpers. Bitmaps are painted on detached canvases, made into skins and attached to
 * drawables in named layer groups. The first draw waits until the skins have textures.
 */
import { BubbleSvgBuilder } from '#ide/render/bubbles'
import { RenderWebGL } from '#ide/render/renderer'
import { cleanSvg } from '#ide/render/svg'

/** The stage renderer alone, with a small scene for its tests. */
const renderer = new RenderWebGL(document.querySelector('canvas')!, -240, 240, -180, 180)
// Groups run from back to front, and must be known before `place` creates drawables in them.
renderer.setLayerGroupOrdering(['background', 'video', 'pen', 'sprite', 'subtitle', 'grid'])

function paint(width: number, height: number, paintOn: (context: CanvasRenderingContext2D) => void) {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  paintOn(canvas.getContext('2d')!)
  return canvas
}

function place(group: string, skinId: number, properties = {}): number {
  const id = renderer.createDrawable(group)!
  renderer.updateDrawableProperties(id, { skinId, ...properties })
  return id
}

/** The canvas's colour at a stage point as last drawn; only in the task that drew it. */
function colorAt(x: number, y: number): number[] {
  const [width, height] = renderer.getNativeSize()
  const copy = paint(renderer.canvas.width, renderer.canvas.height, context =>
    context.drawImage(renderer.canvas, 0, 0),
  )
  // Stage x counts from the centre, columns from the left: on a canvas 960 wide, x = -60 gives
  // (-60 + 240) * 960 / 480 = 360. The right edge, x = 240, already lies one column outside.
  const column = Math.floor(((x + width / 2) * copy.width) / width)
  const row = Math.floor(((height / 2 - y) * copy.height) / height)
  return [...copy.getContext('2d')!.getImageData(column, row, 1, 1).data.slice(0, 3)]
}

/** Waits until every skin has something to show. */
async function loaded(): Promise<void> {
  // Empty slots are skipped; a skin that never gets a texture keeps this waiting forever.
  while (renderer._allSkins.some(skin => skin && !skin.getTexture()))
    await new Promise(resolve => requestAnimationFrame(resolve))
}

const sky = paint(480, 360, context => {
  context.fillStyle = '#8fd3ff'
  context.fillRect(0, 0, 480, 360)
  context.fillStyle = '#69c36b'
  context.fillRect(0, 270, 480, 90)
})
const sun = paint(100, 100, context => {
  context.fillStyle = '#ffc933'
  context.arc(50, 50, 50, 0, 2 * Math.PI)
  context.fill()
})
const rocket = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="60">
  <path d="M0 10H80L120 30L80 50H0L15 30Z" fill="#e64c3c"/><circle cx="72" cy="30" r="10" fill="#fff"/></svg>`
const lines = paint(480, 360, context => {
  context.fillStyle = '#000'
  for (let x = 0; x < 480; x += 40) context.fillRect(x, 0, 1, 360)
  // Starting at 20 puts a line on row 180, the stage's middle (20 + 4 * 40); the upright ones
  // reach column 240 from 0.
  for (let y = 20; y < 360; y += 40) context.fillRect(0, y, 480, 1)
})

const pen = renderer.createPenSkin()
const scene = {
  backdrop: place('background', renderer.createBitmapSkin(sky)),
  penLayer: place('pen', pen),
  sun: place('sprite', renderer.createBitmapSkin(sun), { position: [-60, 40] }),
  rocket: place('sprite', renderer.createSVGSkin(rocket), { position: [-20, 40], direction: 90 }),
  subtitle: place('subtitle', renderer.createSubtitleTextSkin('你好，塔沃米优！准备起飞', 480), {
    position: [-200, -60],
  }),
  grid: place('grid', renderer.createBitmapSkin(lines)),
}
renderer.penLine(pen, { color4f: [0.5, 0.2, 0.8, 1], diameter: 8 }, 60, -20, 180, 120)

const stage = { renderer, scene, pen, paint, place, colorAt, loaded, BubbleSvgBuilder, cleanSvg }
export type StagePage = typeof stage
Object.assign(window, { stage })
loaded().then(() => renderer.draw())
