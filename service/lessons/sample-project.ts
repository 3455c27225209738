import { createHash } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { blankCostume } from '../assets/built-in'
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

function packProject(name: string, targets: object[], pictures: ReturnType<typeof costume>[]): Uint8Array {
  const meta = { semver: '3.0.0', vm: '0.2.0', agent: '' }
  const project = { name, targets, monitors: [], extensions: [], meta }
  const files = pictures.map(({ record, picture }) => [record.md5ext, strToU8(picture)])
  return zipSync({ 'project.json': strToU8(JSON.stringify(project)), ...Object.fromEntries(files) })
}

const firstBlock = (opcode: string) => ({
  opcode,
  next: null,
  parent: null,
  inputs: {},
  fields: {},
  shadow: false,
  topLevel: true,
  x: 80,
  y: 80,
})

/** The project that a robot lesson's task begins with: the block that holds the robot's program. */
export function drawRobotProject(): Uint8Array {
  const picture = costume('backdrop1', blankCostume, [240, 180])
  const stage = { ...target, isStage: true, name: 'Stage', layerOrder: 0, costumes: [picture.record] }
  return packProject('小车出发', [{ ...stage, blocks: { start: firstBlock('rovik_start') } }], [picture])
}

/** The project that the lesson's task begins with: a cat on a meadow, and the first block of its script. */
export function drawSampleProject(): Uint8Array {
  const meadowPicture = costume(
    '草地',
    drawScene({ sky: day, ground: meadow, things: [['house', 830, 560, 160]] }),
    [480, 360],
  )
  const cat = costume('小猫', drawCostume('cat-face'), [80, 80])
  return packProject(
    '小猫学走路',
    [
      { ...target, isStage: true, name: 'Stage', layerOrder: 0, costumes: [meadowPicture.record] },
      {
        ...target,
        isStage: false,
        name: '小猫',
        layerOrder: 1,
        costumes: [cat.record],
        blocks: { start: firstBlock('event_whenflagclicked') },
        visible: true,
        x: -300,
        y: -120,
        size: 100,
        direction: 0,
        draggable: false,
        rotationStyle: 'all around',
      },
    ],
    [meadowPicture, cat],
  )
}
