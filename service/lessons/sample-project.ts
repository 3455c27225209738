import { createHash } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { blankCostume } from '../assets/built-in'
import { day, meadow } from '../materials/backdrops'
import { drawCostume, drawScene } from '../materials/pictures'

function costume(name: string, picture: string, centre: [number, number]) {
  const assetId = createHash('md5').update(picture).digest('hex')
  const record = { name, assetId, md5ext: `${assetId}.svg`, dataFormat: 'svg', bitmapResolution: 1 }
  return { picture, record: { ...record, rotationCenterX: centre[0], rotationCenterY: centre[1] } }
}

/** Every IDE that opens the project must call its sprites alike, so they have ids. */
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

const flag = { opcode: 'event_whenflagclicked', y: 80 }
const keyMove = (key: string, steps: number, y: number) => [
  { opcode: 'event_whenkeypressed', fields: { KEY_OPTION: [key, null] }, y },
  { opcode: 'motion_changexby', inputs: { DX: [1, [4, String(steps)]] } },
]
const glide = (x: number, y: number) => ({
  opcode: 'motion_glidesecstoxy',
  inputs: { SECS: [1, [4, '1']], X: [1, [4, String(x)]], Y: [1, [4, String(y)]] },
})
type ScriptBlock = { opcode: string; inputs?: object; fields?: object; y?: number }

/** Scripts of the cat: what lessons begin with, and what a student has made of it. */
export const sampleScripts: Record<string, ScriptBlock[][]> = {
  walk: [[flag]],
  lap: [[flag, glide(300, -120), glide(300, 180), glide(-300, 180), glide(-300, -120)]],
  walked: [
    [flag, { opcode: 'looks_say', inputs: { MESSAGE: [1, [10, '按方向键，带我回家！']] } }],
    keyMove('right arrow', 40, 240),
    keyMove('left arrow', -40, 400),
  ],
}

function blocksOf(scripts: ScriptBlock[][]) {
  const entries = scripts.flatMap((script, number) =>
    script.map(({ y, ...block }, index) => [
      `script${number}-${index}`,
      {
        inputs: {},
        fields: {},
        shadow: false,
        ...block,
        next: index + 1 < script.length ? `script${number}-${index + 1}` : null,
        parent: index ? `script${number}-${index - 1}` : null,
        topLevel: index === 0,
        ...(index === 0 && { x: 80, y }),
      },
    ]),
  )
  return Object.fromEntries(entries)
}

function packProject(name: string, targets: object[], costumes: ReturnType<typeof costume>[]): Uint8Array {
  const meta = { semver: '3.0.0', vm: '0.2.0', agent: '' }
  const project = { name, targets, monitors: [], extensions: [], meta }
  const pictures = costumes.map(({ record, picture }) => [record.md5ext, strToU8(picture)])
  return zipSync({ 'project.json': strToU8(JSON.stringify(project)), ...Object.fromEntries(pictures) })
}

/** What a robot lesson's task begins with: the block that holds the robot's program. */
export function drawRobotProject(): Uint8Array {
  const picture = costume('backdrop1', blankCostume, [240, 180])
  const blocks = blocksOf([[{ opcode: 'rovik_start', y: 80 }]])
  const stage = {
    id: 'stage',
    isStage: true,
    name: 'Stage',
    layerOrder: 0,
    costumes: [picture.record],
    blocks,
  }
  return packProject('小车出发', [{ ...target, ...stage }], [picture])
}

/** Where a project with these scripts lies under its own name, which the works get that students make of it. */
export function sampleAddress(name: string, scripts: string): string {
  return `/lessons/samples/${encodeURIComponent(name)}/${scripts}.sb3`
}

/** A cat on a meadow, with these scripts. */
export function drawSampleProject(scripts: ScriptBlock[][], name = '小猫学走路'): Uint8Array {
  const meadowPicture = costume(
    '草地',
    drawScene({ sky: day, ground: meadow, things: [['house', 830, 560, 160]] }),
    [480, 360],
  )
  const cat = costume('小猫', drawCostume('cat-face'), [80, 80])
  return packProject(
    name,
    [
      {
        ...target,
        id: 'stage',
        isStage: true,
        name: 'Stage',
        layerOrder: 0,
        costumes: [meadowPicture.record],
      },
      {
        ...target,
        id: 'cat',
        isStage: false,
        name: '小猫',
        layerOrder: 1,
        costumes: [cat.record],
        blocks: blocksOf(scripts),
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
