import { createHash } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { encodeWav } from '#common/wav'
import { blankCostume } from '../assets/built-in'
import { costumeSize } from '../materials/pictures'
import { type Note, rate, synthesize } from '../materials/synth'
import { type Script, storeScripts } from './scripts'
import { type Backdrop, backdrops, drawSprite, middle } from './stage-pictures'

export interface SampleSprite {
  name: string
  /** The icon that it is drawn from, and how far that is turned to the right to look there. */
  drawing: string
  turned?: number
  /** What stands at its place, and what it turns round: from the upper left corner of its picture of 160 by 160. */
  centre?: readonly [x: number, y: number]
  x: number
  y: number
  /** In percent. */
  size?: number
  /** 0 is to the right, 90 up. */
  direction?: number
  turns?: 'all around' | 'left-right' | "don't rotate"
  sounds?: Readonly<Record<string, readonly Note[]>>
  scripts?: readonly Script[]
}

/** What a task begins with. */
export interface SampleProject {
  backdrop: Backdrop
  /** From the back to the front. The child begins with the scripts of the last one. */
  sprites: readonly SampleSprite[]
  /** With their values; they are shown on the stage. */
  variables?: Readonly<Record<string, number>>
  /** What sprites tell each other: all may choose it. */
  messages?: readonly string[]
}

interface Asset {
  file: string
  content: Uint8Array
  record: object
}

function asset(name: string, ending: 'svg' | 'wav', content: Uint8Array, more: object): Asset {
  const assetId = createHash('md5').update(content).digest('hex')
  const file = `${assetId}.${ending}`
  return { file, content, record: { name, assetId, md5ext: file, dataFormat: ending, ...more } }
}

const costume = (name: string, picture: string, [x, y]: readonly [x: number, y: number]) =>
  asset(name, 'svg', strToU8(picture), { bitmapResolution: 1, rotationCenterX: x, rotationCenterY: y })

function sound([name, notes]: [name: string, notes: readonly Note[]]): Asset {
  const samples = synthesize(notes)
  return asset(name, 'wav', encodeWav(samples, rate), { format: '', rate, sampleCount: samples.length })
}

interface Target {
  id: string
  name: string
  costumes: Asset[]
  sounds?: Asset[]
  scripts?: readonly Script[]
  [field: string]: unknown
}

const recordsOf = (assets: readonly Asset[]) => assets.map(({ record }) => record)

/** @param targets the stage, and the sprites from the back to the front */
function packProject(name: string, targets: readonly Target[], recordMonitors: object[] = []): Uint8Array {
  const meta = { semver: '3.0.0', vm: '0.2.0', agent: '' }
  const selectedTarget = targets.at(-1)?.id
  const stored = targets.map(({ costumes, sounds = [], scripts = [], ...target }, layerOrder) => ({
    variables: {},
    lists: {},
    broadcasts: {},
    comments: {},
    currentCostume: 0,
    volume: 100,
    isStage: layerOrder === 0,
    layerOrder,
    ...target,
    costumes: recordsOf(costumes),
    sounds: recordsOf(sounds),
    blocks: storeScripts(scripts, target.id),
  }))
  const files = targets.flatMap(({ costumes, sounds = [] }) => [...costumes, ...sounds])
  return zipSync({
    'project.json': strToU8(
      JSON.stringify({ name, targets: stored, recordMonitors, selectedTarget, extensions: [], meta }),
    ),
    ...Object.fromEntries(files.map(({ file, content }) => [file, content])),
  })
}

const stage = { id: 'stage', name: 'Stage' }

/** What a robot lesson's task begins with: the block that holds the robot's program. */
export const drawRobotProject = (): Uint8Array =>
  packProject('小车出发', [
    { ...stage, costumes: [costume('backdrop1', blankCostume, [240, 180])], scripts: [[['rovik_start']]] },
  ])

/** Where a project lies under its own name, which the works get that students make of it. */
export function sampleAddress(name: string, project: string): string {
  return `/lessons/samples/${encodeURIComponent(name)}/${project}.sb3`
}

/** Every IDE that opens the project must call its sprites alike, so they have ids. */
const drawTarget = (
  { name, drawing, turned, centre, x, y, size = 100, direction = 0, turns, sounds, scripts }: SampleSprite,
  index: number,
): Target => ({
  id: `sprite${index + 1}`,
  name,
  costumes: [costume(name, drawSprite(drawing, turned), centre ?? [costumeSize / 2, costumeSize / 2])],
  sounds: Object.entries(sounds ?? {}).map(sound),
  scripts: scripts ?? [],
  visible: true,
  x,
  y,
  size,
  direction,
  draggable: false,
  rotationStyle: turns ?? 'all around',
})

export function drawSampleProject(
  { backdrop, sprites, variables = {}, messages = [] }: SampleProject,
  name: string,
): Uint8Array {
  const background: Target = {
    ...stage,
    costumes: [costume(backdrop, backdrops[backdrop](), middle)],
    variables: Object.fromEntries(Object.entries(variables).map(entry => [entry[0], entry])),
    broadcasts: Object.fromEntries(messages.map(message => [message, message])),
  }
  const shown = Object.entries(variables).map(([VARIABLE, value], index) => ({
    id: VARIABLE,
    mode: 'default',
    opcode: 'data_variable',
    params: { VARIABLE },
    spriteName: null,
    value,
    x: 20,
    y: 20 + index * 50,
    visible: true,
  }))
  return packProject(name, [background, ...sprites.map(drawTarget)], shown)
}
