/*
 * Compares how long the IDE takes to open a work with SVG costumes and one with as many PNG
 * costumes. Each work is zipped outside the page and handed in as base64; open() then times the
 * loading within the page. The medians of five rounds give a single ratio, returned with its
 * limit.
 */
import { strToU8, type Zippable, zipSync } from 'fflate'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { RenderWebGL } from '#ide/render/renderer'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'
import { encodePng } from './harness/png'

const costumes = 1600
/**
 * Drawn costumes may take up to five times as long as painted ones.
 */
const limit = 5

/** A drawing of thirty strokes, as a child's. */
const drawing = (index: number) => {
  const strokes = Array.from(
    { length: 30 },
    (_, stroke) =>
      `<path d="M${stroke * 5} ${index % 90}c${stroke} 20 40 ${stroke} 60 60s-40 20-60 ${stroke}" fill="hsl(${stroke * 12} 70% 60%)" stroke="#333"/>`,
  )
  // Drawings 0 and 90 have the same strokes, as index % 90 repeats. The number in the closing
  // comment keeps their bytes apart.
  return strToU8(
    `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="160">${strokes.join('')}<!--${index}--></svg>`,
  )
}

/** As large, in pixels. */
function painting(index: number): Uint8Array {
  // A row is one filter byte and 200 pixels of three bytes, 601 in all; 160 rows make 96,160
  // bytes.
  const rows = Buffer.alloc((200 * 3 + 1) * 160, index % 256)
  // The fill has reached the filter bytes too, where PNG allows only 0 to 4. Zero means that the
  // row is stored as it is.
  for (let row = 0; row < 160; row++) rows[row * (200 * 3 + 1)] = 0
  // The fill repeats after 256 pictures, so the full number goes into the first pixels, behind the
  // first filter byte.
  rows.writeUInt32BE(index, 1)
  return encodePng([200, 160], rows, { bits: 8, colour: 2 })
}

/** Its pictures are those of no other round: the page keeps what it has opened. */
function work(dataFormat: 'svg' | 'png', round: number): string {
  const files: Zippable = {}
  const sprite = {
    ...emptyProject.targets.at(-1)!,
    costumes: Array.from({ length: costumes }, (_, index) => {
      const assetId = `${dataFormat}${index}`
      // The names are the same in each round, but the contents are numbered on: round 1 begins
      // with picture 1600.
      files[`${assetId}.${dataFormat}`] = (dataFormat === 'svg' ? drawing : painting)(
        round * costumes + index,
      )
      return {
        assetId,
        name: `${index}`,
        md5ext: `${assetId}.${dataFormat}`,
        dataFormat,
        bitmapResolution: 1,
      }
    }),
  }
  // The sprite takes the last place among the targets, where open() looks for it.
  const project = { ...emptyProject, targets: [...emptyProject.targets.slice(0, -1), sprite] }
  files['project.json'] = strToU8(JSON.stringify(project))
  // Level 0 stores the files uncompressed, so that inflating them does not weigh on the time
  // measured.
  return Buffer.from(zipSync(files, { level: 0 })).toString('base64')
}

/** Runs in the IDE: until the last costume of the work can be shown, in ms. */
async function open(file: string): Promise<number> {
  const vm = (globalThis as unknown as Required<IdePage>).store.getState().scratchGui.vm!
  const bytes = await (await fetch(`data:;base64,${file}`)).arrayBuffer()
  // The clock starts after the base64 has been decoded, which is no part of opening a work.
  const start = performance.now()
  await vm.loadProject(bytes)
  const { skinId } = vm.runtime.targets.at(-1)!.getCostumes().at(-1)!
  const renderer = vm.runtime.renderer as unknown as RenderWebGL
  // The timeout gives the page its turn between two looks; a loop without it would block the work
  // it waits for.
  while (!renderer._allSkins[skinId!]!.getTexture()) await new Promise(done => setTimeout(done))
  return performance.now() - start
}

/** How long a work of two years takes, whose costumes were drawn. */
export default async function drawnCostumes(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const page = await (await sharedBrowser()).newPage()
  try {
    await page.goto('http://127.0.0.1/static/ide/index.html')
    await projectOpen(page)
    const times = { svg: [] as number[], png: [] as number[] }
    // Both kinds take turns within a round, so that a computer growing slower or faster affects
    // them alike.
    for (let round = 0; round < 5; round++)
      for (const kind of ['svg', 'png'] as const)
        times[kind].push(await page.evaluate(open, work(kind, round)))
    // Of five sorted times the one at index 2 is the median, so one slow round does not decide the
    // ratio.
    const [drawn, painted] = [times.svg, times.png].map(all => all.toSorted((one, other) => one - other)[2]!)
    return [
      {
        name: `a work with ${costumes} drawn costumes (${Math.round(drawn!)} ms), against as many painted ones (${Math.round(painted!)} ms)`,
        ratio: drawn! / painted!,
        limit,
      },
    ]
  } finally {
    await page.close()
    await closeSharedBrowser()
  }
}
