/*
 * Builds a big project file in memory, for tests that need heavy work to load or save. Each sprite
 * that is made also puts its pictures into the shared `members`, so the targets must be complete
 * before the archive is zipped. The pictures are random in part and differ from run to run, while
 * the names and scripts stay the same.
 */
import { randomBytes } from 'node:crypto'
import { strToU8, type Zippable, zipSync } from 'fflate'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { StoredBlock, StoredTarget } from '#ide/vm/file/document'
import { encodePng } from './png'

const [width, height] = [720, 540]

/** A drawing of about 100 KB: an even ground with a piece as fine as a photo's in it. */
function picture(): Uint8Array {
  // Each row is one filter byte and 720 pixels of three bytes, 2161 in all.
  const rows = Buffer.alloc((width * 3 + 1) * height, 0xd0)
  for (let row = 0; row < height; row++) {
    const start = row * (width * 3 + 1)
    // The fill would leave 0xd0 here, which is no PNG filter; 0 means that the row is unfiltered.
    rows[start] = 0
    // Noise of 180 by 180 pixels is 97,200 bytes that cannot be compressed; the even rest adds
    // little.
    if (row < 180) randomBytes(180 * 3).copy(rows, start + 1)
  }
  return encodePng([width, height], rows, { bits: 8, colour: 2 })
}

/** 50 scripts of three blocks. */
function scripts(): Record<string, StoredBlock> {
  const blocks: Record<string, StoredBlock> = {}
  for (let script = 0; script < 50; script++) {
    const ids = ['hat', 'move', 'turn'].map(name => `${name}${script}`)
    const [hat, move, turn] = ids as [string, string, string]
    // Five scripts to a row: number 7 stands at x 600, y 200.
    const place = { x: (script % 5) * 300, y: Math.floor(script / 5) * 200 }
    const number = (value: string) => [1, [4, value]] as never
    const inner = { topLevel: false, shadow: false }
    // `next` and `parent` must agree in both directions along hat, move and turn.
    blocks[hat] = {
      opcode: 'event_whenflagclicked',
      next: move,
      parent: null,
      topLevel: true,
      shadow: false,
      ...place,
    }
    blocks[move] = {
      opcode: 'motion_movesteps',
      next: turn,
      parent: hat,
      inputs: { STEPS: number('10') },
      ...inner,
    }
    blocks[turn] = {
      opcode: 'motion_turnright',
      next: null,
      parent: move,
      inputs: { DEGREES: number('15') },
      ...inner,
    }
  }
  return blocks
}

/** A project file of 6 MB: 60 costumes, two sprites with 150 blocks each, and one without any, named "空". */
export function largeWork(): Uint8Array {
  const members: Zippable = {}
  const sprite = (name: string, layerOrder: number, costumes: number, blocks = {}): StoredTarget => ({
    ...emptyProject.targets[0]!,
    isStage: false,
    name,
    layerOrder,
    blocks,
    costumes: Array.from({ length: costumes }, (_, index) => {
      // The layer is part of the name, so two sprites with the same layer would overwrite each
      // other's pictures.
      const assetId = `picture${layerOrder}x${index}`
      // Stored as it is, since a PNG is compressed already.
      members[`${assetId}.png`] = [picture(), { level: 0 }]
      return {
        assetId,
        name: `${index}`,
        bitmapResolution: 1,
        md5ext: `${assetId}.png`,
        dataFormat: 'png',
        rotationCenterX: width / 2,
        rotationCenterY: height / 2,
      }
    }),
  })
  const targets = [
    emptyProject.targets[0]!,
    sprite('一', 1, 30, scripts()),
    sprite('二', 2, 29, scripts()),
    sprite('空', 3, 1),
  ]
  members['project.json'] = strToU8(JSON.stringify({ ...emptyProject, targets }))
  return zipSync(members)
}
