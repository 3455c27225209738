/*
 * Turns a project into a plain document: one stored record per original target, plus project
 * settings, cloud declarations, monitors and extensions. `serialize` builds the target records
 * first, because the extension list is worked out from their stored form. Variable values and
 * properties such as volume and position come from the state held since the run began when there
 * is one, and from the target itself otherwise. Costumes and sounds without a usable asset id are
 * replaced by fixed blank records, so the entry keeps its name and its place in the list.
 */
import type { CostumeRecord } from '../costume'
import type { DrawableTarget } from '../drawable-target'
import type { MonitorRecord } from '../monitors'
import { costumeAtRest } from '../run-start-state'
import type { Runtime } from '../runtime'
import type { SoundRecord } from '../sound'
import { Variable, type VariableValue } from '../variable'
import { encodeBlocks } from './compact-blocks'
import {
  type CloudDeclarations,
  cloudKinds,
  type ProjectDocument,
  type StoredCostume,
  type StoredMonitor,
  type StoredSound,
  type StoredTarget,
  type StoredValue,
} from './document'
import { extensionsOfTargets } from './needed-extensions'

const vmVersion = '0.2.0'

/** The project as a document. */
export function serialize(runtime: Runtime, ideVersion: string): ProjectDocument {
  // Clones get no record. The place in this filtered list becomes the layer order, so a target
  // without a renderer leaves a gap: of three where the second has none, the others get 0 and 2.
  const targets = runtime.targets.filter(target => target.isOriginal)
  // While no program runs, the list is the drawing order.
  const stored = targets.map((target, order) => serializeTarget(target, target.renderer ? order : undefined))
  // Metrics are kept only for targets that are written here, so an entry for a deleted target does
  // not get into the document.
  const ids = new Set(targets.map(target => target.id))
  // The later spread wins: where both have an id, the workspace's metrics replace the cached ones.
  const metrics = { ...runtime.getCacheWorkspaceMetrics(), ...runtime.getWorkspaceMetrics() }
  console.log(`ideVersion: ${ideVersion}`)
  return {
    name: runtime.getProjectName(),
    stageSize: [runtime.STAGE_WIDTH, runtime.STAGE_HEIGHT],
    ideVersion,
    isStageSizeLock: runtime.isStageSizeLock,
    isHideLockBlocks: runtime.isHideLockBlocks,
    selectedTarget: runtime.getEditingTarget()?.id,
    targets: stored,
    cloudVariable: cloudDeclarations(runtime),
    recordMonitors: [...runtime.getMonitorState().values()].map(serializeMonitor),
    extensions: [...extensionsOfTargets(stored)],
    // The workspace reports only the targets that were edited since it opened.
    workspaceMetrics: Object.fromEntries(Object.entries(metrics).filter(([id]) => ids.has(id))),
    meta: { semver: '3.0.0', vm: vmVersion, agent: globalThis.navigator?.userAgent ?? null },
  }
}

/** A program that runs must not reach the file, so the values held since its start stand for the present ones. */
export function serializeTarget(target: DrawableTarget, layerOrder?: number): StoredTarget {
  // Volume, stage settings, position and looks are read from `now`; name, blocks, costumes and
  // sounds come from the target itself.
  const now = target.state ?? target
  const values = target.state?.variables
  // A variable without a held value, such as one made after the start, keeps its present value. A
  // held 0 or empty text still counts, as only null and undefined fall through.
  const variables = Object.values(target.variables).map(variable => ({
    variable,
    value: values?.get(variable.id) ?? variable.value,
  }))
  const ofType = (type: string) => variables.filter(({ variable }) => variable.type === type)
  const stored: StoredTarget = {
    id: target.id,
    isStage: target.isStage,
    name: target.getName(),
    variables: Object.fromEntries(
      ofType(Variable.SCALAR_TYPE).map(({ variable: { id, name, isCloud }, value }) => [
        id,
        isCloud ? [name, storedValue(value), true] : [name, storedValue(value)],
      ]),
    ),
    lists: Object.fromEntries(
      ofType(Variable.LIST_TYPE).map(({ variable: { id, name }, value }) => [id, [name, storedList(value)]]),
    ),
    broadcasts: Object.fromEntries(
      ofType(Variable.BROADCAST_MESSAGE_TYPE).map(({ variable: { id, name } }) => [id, name]),
    ),
    blocks: encodeBlocks(target.blocks._blocks),
    comments: Object.fromEntries(
      Object.values(target.comments)
        // An undo may bring back a deleted block, and its comment with it.
        .filter(({ blockId }) => blockId === null || target.blocks.getBlock(blockId))
        .map(({ id, blockId, x, y, width, height, minimized, text }) => [
          id,
          { blockId, x, y, width, height, minimized, text },
        ]),
    ),
    currentCostume: costumeAtRest(target),
    costumes: target.getCostumes().map(serializeCostume),
    sounds: target.getSounds().map(serializeSound),
    isLock: target.isLock,
    volume: now.volume,
  }
  // Left off altogether when it is not known, so the record has no such key.
  if (layerOrder !== undefined) stored.layerOrder = layerOrder
  const { tempo, videoTransparency, videoState } = now
  // The stage ends here: it gets tempo and video settings, but no position, size or direction.
  if (target.isStage) return { ...stored, tempo, videoTransparency, videoState }
  const { visible, x, y, size, direction, draggable, rotationStyle } = now
  return { ...stored, visible, x, y, size, direction, draggable, rotationStyle }
}

/** JSON knows neither infinity nor "not a number"; their texts read as the same numbers. */
function storedValue(value: VariableValue): StoredValue {
  // A list in the place of a single value is written as one text: [1, 2, 3] becomes "1 2 3".
  if (Array.isArray(value)) return value.join(' ')
  // `JSON.stringify` would write null here and the number would be lost, so Infinity becomes the
  // text "Infinity". Finite numbers pass unchanged.
  return typeof value === 'number' && !Number.isFinite(value) ? String(value) : value
}

/**
 * Anything that is not an array gives an empty list. Items go through `storedValue` one by one, so
 * an infinite number inside a list is kept as text too.
 */
function storedList(value: VariableValue): StoredValue[] {
  return Array.isArray(value) ? value.map(storedValue) : []
}

function cloudDeclarations(runtime: Runtime): CloudDeclarations {
  // Each kind starts with an empty record, so the document names all of them even without a cloud
  // manager, and the loop can write into them directly.
  const declarations = Object.fromEntries(cloudKinds.map(kind => [kind, {}])) as CloudDeclarations
  for (const { id, name, cloudType } of Object.values(runtime.getCloudVarManager()?.getVariables() ?? {})) {
    // The present value is not written, just the name and an empty start value: [] for kinds that
    // end in "list", 0 for the others.
    if (cloudType) declarations[cloudType][id] = [name, cloudType.endsWith('list') ? [] : 0]
  }
  return declarations
}

function serializeMonitor(monitor: MonitorRecord): StoredMonitor {
  // `targetId` is not written; of the owner only `spriteName` goes into the document.
  const { id, mode, opcode, params, spriteName, value, width, height, x, y, visible } = monitor
  const stored: StoredMonitor = {
    id,
    mode,
    opcode,
    params,
    spriteName,
    value: Array.isArray(value) ? storedList([...value]) : storedValue(value as VariableValue),
    width,
    height,
    x,
    y,
    visible,
  }
  // The slider's limits are stored as `min` and `max`, and a list monitor goes without them.
  return mode === 'list' ? stored : { ...stored, min: monitor.sliderMin, max: monitor.sliderMax }
}

/** A picture that never came still has the id in its file name; without one it is stored blank. */
export function serializeCostume(costume: CostumeRecord): StoredCostume {
  // With `||` an empty id falls through as well, and the file name "abc.png" then gives "abc".
  const assetId = costume.assetId || fileId(costume.md5)
  if (!assetId) return serializeEmptyCostume(costume)
  const { name, bitmapResolution = 1, dataFormat, md5, rotationCenterX, rotationCenterY } = costume
  return {
    assetId,
    name,
    bitmapResolution,
    md5ext: md5 ?? `${assetId}.${dataFormat}`,
    dataFormat: dataFormat ?? md5?.split('.').pop(),
    rotationCenterX,
    rotationCenterY,
  }
}

export function serializeSound(sound: SoundRecord): StoredSound {
  const assetId = sound.assetId || fileId(sound.md5)
  if (!assetId) {
    // The blank record also serves the change stream, so the two keys that a stored sound does not
    // have are taken off.
    const { soundName: _, md5: __, ...blank } = serializeEmptySound(sound)
    return blank
  }
  // A missing format is read from the file name, "abc.wav" giving "wav"; a missing file name is
  // built from id and format.
  const { name, dataFormat, format, rate, sampleCount, md5 } = sound
  return {
    assetId,
    name,
    dataFormat: dataFormat ?? md5?.split('.').pop(),
    format,
    rate,
    sampleCount,
    md5ext: md5 ?? `${assetId}.${dataFormat}`,
  }
}

/** The id in an asset's file name; an address is none. */
function fileId(fileName: string | undefined): string | undefined {
  // Just one dot may occur: "abc.wav" gives "abc", while a slash, a colon or a further dot makes
  // the match fail. A missing name is tried as empty text and gives undefined.
  return /^([^/.:]+)\.\w+$/.exec(fileName ?? '')?.[1]
}

/**
 * Serves both as `assetId` and, with its ending, as the file name, so the two stay in step.
 */
const blankCostumeId = 'cd21514d0531fdffb22204e0ec5ed84a'
const shortSoundId = '83a9787d4cb6f3b7632b4ddfebf74367'

/** Stands for a costume that has no asset yet. */
export function serializeEmptyCostume({ name }: { name: string }): StoredCostume {
  return {
    assetId: blankCostumeId,
    name,
    bitmapResolution: 1,
    md5ext: `${blankCostumeId}.svg`,
    dataFormat: 'svg',
    rotationCenterX: 0,
    rotationCenterY: 0,
  }
}

/** Stands for any added sound in the change stream, which carries no recordings. */
export function serializeEmptySound({ name, soundName }: { name: string; soundName?: string }) {
  // The file name stands under both `md5ext` and `md5`. 1032 samples at 44100 a second last about
  // 23 milliseconds.
  return {
    assetId: shortSoundId,
    name,
    soundName,
    dataFormat: 'wav',
    format: 'wav',
    rate: 44100,
    sampleCount: 1032,
    md5ext: `${shortSoundId}.wav`,
    md5: `${shortSoundId}.wav`,
  }
}
