import { createHash } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { drawCostume, drawScene } from '../materials/pictures'
import { day, meadow } from '../materials/scenes'

function costume(name: string, picture: string, centre: [number, number]) {
  const assetId = createHash('md5').update(picture).digest('hex')
  const record = { name, assetId, md5ext: `${assetId}.svg`, dataFormat: 'svg', bitmapResolution: 1 }
  return { picture, record: { ...record, rotationCenterX: centre[0], rotationCenterY: centre[1] } }
}

const target = {
  variables: {},
  lists: {},
  broadcasts: {},
  comments: {},
  blocks: {},
  currentCostume: 0,
  sounds: [],
  volume: 100,
}

/** The project that the lesson's task begins with: a cat on a meadow, and the first block of its script. */
export function drawSampleProject(): Uint8Array {
  const meadowPicture = costume(
    '草地',
    drawScene({ sky: day, ground: meadow, things: [['house', 830, 560, 160]] }),
    [480, 360],
  )
  const cat = costume('小猫', drawCostume('cat-face'), [80, 80])
  const blocks = {
    start: {
      opcode: 'event_whenflagclicked',
      next: null,
      parent: null,
      inputs: {},
      fields: {},
      shadow: false,
      topLevel: true,
      x: 80,
      y: 80,
    },
  }
  const project = {
    name: '小猫学走路',
    targets: [
      { ...target, isStage: true, name: 'Stage', layerOrder: 0, costumes: [meadowPicture.record] },
      {
        ...target,
        isStage: false,
        name: '小猫',
        layerOrder: 1,
        costumes: [cat.record],
        blocks,
        visible: true,
        x: -300,
        y: -120,
        size: 100,
        direction: 0,
        draggable: false,
        rotationStyle: 'all around',
      },
    ],
    monitors: [],
    extensions: [],
    meta: { semver: '3.0.0', vm: '0.2.0', agent: '' },
  }
  const pictures = [meadowPicture, cat].map(({ record, picture }) => [record.md5ext, strToU8(picture)])
  return zipSync({ 'project.json': strToU8(JSON.stringify(project)), ...Object.fromEntries(pictures) })
}
