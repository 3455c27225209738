/*
 * Turns a parsed project or sprite document into live targets. For a project, cloud variables and
 * workspace metrics go to the runtime first, then the targets are read side by side, and the
 * monitors follow once all targets exist, because each has to find its owner among them. Within a
 * target the order matters as well: blocks are decoded and repaired before the container gets
 * them, comments look up their blocks there, and the current costume must be known before the
 * costumes load. A target that fails is disposed of on the spot, and a project that fails disposes
 * of the others too.
 */
import { blockRow, variableKindOf } from '#common/blocks/table'
import type { AssetType } from '../asset-store'
import { BlockContainer } from '../block-container'
import type { BlockRecord } from '../block-records'
import { type CostumeHost, type CostumeRecord, hostOfShown, loadCostume } from '../costume'
import type { DrawableTarget, RotationStyle } from '../drawable-target'
import { BACKGROUND_LAYER, SPRITE_LAYER } from '../layer-groups'
import { type MonitorMode, newMonitor, ownerOfVariable } from '../monitors'
import type { Runtime } from '../runtime'
import { loadSound, type SoundRecord } from '../sound'
import { Sprite } from '../sprite'
import { Variable } from '../variable'
import { decodeBlocks } from './compact-blocks'
import {
  cloudKinds,
  type ProjectDocument,
  type StoredBlock,
  type StoredCostume,
  type StoredMonitor,
  type StoredSound,
  type StoredTarget,
} from './document'
import { idsOf } from './ids'
import type { Archive, Parsed } from './open-file'

/** Makes the targets of a project, lowest first. They are not part of the runtime yet, but their drawables are made. */
export async function deserialize(
  { document, archive, projectVersion }: Parsed<ProjectDocument>,
  runtime: Runtime,
): Promise<DrawableTarget[]> {
  readCloudVariables(document, runtime)
  runtime.setCacheWorkspaceMetrics(document.workspaceMetrics ?? {})
  // The stage counts as -1 whatever its layerOrder says, so orders 5 for the stage and 1 and 2 for
  // two sprites become -1, 1, 2. Targets of equal rank stay in document order, since the sort is
  // stable.
  const rank = ({ isStage, layerOrder = 0 }: StoredTarget) => (isStage ? -1 : layerOrder)
  // The filter makes a new array, so sorting leaves the document as it was.
  const records = document.targets.filter(record => record.name).sort((one, other) => rank(one) - rank(other))
  const ids = new Set<string>()
  const newId = idsOf(document)
  // allSettled waits for every target even when one has failed. Promise.all would reject at once,
  // and targets finished later would keep their drawables with nobody left to dispose of them.
  const read = await Promise.allSettled(
    records.map(record => {
      // The first target with an id keeps it, and a later one with the same id gets a new one. The
      // id is noted before readTarget starts, so the choice does not depend on which target
      // finishes first.
      const id = record.id && !ids.has(record.id) ? record.id : newId()
      ids.add(id)
      return readTarget({ document: record, archive, projectVersion }, runtime, id)
    }),
  )
  const targets = read.flatMap(result => (result.status === 'fulfilled' ? result.value : []))
  // The first failure in drawing order, which need not be the first in time.
  const failure = read.find(result => result.status === 'rejected')
  if (failure) {
    for (const target of targets) target.dispose()
    throw failure.reason
  }
  // Reached only when all targets were read, so a project that fails leaves no monitors behind.
  for (const monitor of document.recordMonitors ?? [])
    if (!isStray(monitor, targets)) readMonitor(monitor, targets, runtime)
  return targets
}

/**
 * Makes the target of a sprite file.
 * @param targetId the id it gets when its own is missing or taken
 */
export function deserializeSprite(
  parsed: Parsed<StoredTarget>,
  runtime: Runtime,
  targetId?: string,
): Promise<DrawableTarget> {
  // A sprite file always gives a sprite, even when its record says it is a stage; it therefore
  // goes to the sprite layer.
  const document = { ...parsed.document, isStage: false }
  const isFree = document.id && !runtime.getTargetById(document.id)
  return readTarget({ ...parsed, document }, runtime, isFree ? document.id : targetId)
}

function readCloudVariables({ cloudVariable }: ProjectDocument, runtime: Runtime): void {
  // The manager is asked for only when the document has cloud variables; without either of them
  // there is nothing to do.
  const manager = cloudVariable && runtime.getCloudVarManager()
  if (!manager) return
  console.log('cloudVars: ', cloudVariable)
  for (const kind of cloudKinds) {
    // Only the name is taken from the stored pair; the value beside it is not passed on.
    for (const [id, [name]] of Object.entries(cloudVariable[kind] ?? {})) {
      // The key says both things: pri_list makes a private list, pub_variable a public scalar.
      const type = kind.endsWith('list') ? Variable.CLOUD_LIST_TYPE : Variable.CLOUD_SCALAR_TYPE
      manager.createCloudVariable(id, name, type, kind.startsWith('pri_'))
    }
  }
}

async function readTarget(
  { document: record, archive, projectVersion }: Parsed<StoredTarget>,
  runtime: Runtime,
  id: string | undefined,
): Promise<DrawableTarget> {
  const blocks = new BlockContainer()
  const sprite = new Sprite(blocks, runtime)
  sprite.name = record.name!
  // Looks at the stored form, where a lone variable or list reporter is an array without an opcode
  // and is passed over.
  for (const block of Object.values(record.blocks ?? {})) {
    if (!Array.isArray(block)) noteFeatures(block, runtime)
  }
  const records = decodeBlocks(record.blocks ?? {})
  // Has to come before createBlock, so that the container gets the moved value as a script of its
  // own.
  uncoverSignatures(records)
  for (const block of Object.values(records)) blocks.createBlock(block, runtime)
  blocks.updateTargetSpecificBlocks(record.isStage === true)
  // From here on a drawable exists, so whatever fails below has to dispose of the target: the
  // caller gets only the error and cannot do it.
  const target = sprite.createClone(record.isStage ? BACKGROUND_LAYER : SPRITE_LAYER, id)
  try {
    readFields(record, target)
    // Works only after readFields, which sets currentCostume. Asked earlier, it would pick the
    // host for the default costume instead of the one that is shown.
    const hostOf = (index: number) => (index === target.currentCostume ? hostOfShown(runtime) : runtime)
    // The results keep the order of the records, whichever file loads first, so currentCostume
    // still points at the right one.
    const [costumes, sounds] = await Promise.all([
      Promise.all(
        record.costumes.map((costume, index) => readCostume(costume, hostOf(index), projectVersion, archive)),
      ),
      Promise.all((record.sounds ?? []).map(sound => readSound(sound, runtime, sprite, archive))),
    ])
    sprite.costumes = costumes
    sprite.sounds = sounds
    // An index of 5 with two costumes falls back to the first.
    if (!costumes[target.currentCostume]) target.currentCostume = 0
    return target
  } catch (error) {
    target.dispose()
    throw error
  }
}

/** Older versions let a value take the place of a custom block's signature: it lies beside the hat from now on. */
function uncoverSignatures(blocks: Record<string, BlockRecord>): void {
  for (const { id, opcode, inputs, x = 0, y = 0 } of Object.values(blocks)) {
    const input = opcode === 'procedures_definition' ? inputs.custom_block : undefined
    const signature = blocks[input?.shadow ?? '']
    const cover = blocks[input?.block ?? '']
    // In an ordinary definition the block and the shadow are the same, and nothing needs moving.
    // The same goes when either of them does not exist.
    if (!input || !signature || !cover || signature === cover) continue
    input.block = signature.id
    signature.parent = id
    // A rough width that grows with the text: jump %s has 7 characters, which gives 120 + 112 =
    // 232. String keeps a signature without a text from throwing.
    const width = 120 + 16 * String(signature.mutation?.proccode).length
    // Only the covering block itself is changed. What is plugged into it still names it as parent
    // and moves along.
    Object.assign(cover, { parent: null, topLevel: true, x: x + width, y })
  }
}

function readFields(record: StoredTarget, target: DrawableTarget): void {
  const add = (variable: Variable, value: Variable['value']) => {
    variable.value = value
    target.variables[variable.id] = variable
  }
  for (const [id, [name, value, isCloud]] of Object.entries(record.variables ?? {})) {
    add(new Variable(id, name, Variable.SCALAR_TYPE, isCloud === true), value ?? 0)
  }
  for (const [id, [name, items]] of Object.entries(record.lists ?? {})) {
    // A copy, so that a running program that changes the list does not change the document.
    add(new Variable(id, name, Variable.LIST_TYPE), [...items])
  }
  for (const [id, name] of Object.entries(record.broadcasts ?? {})) {
    // A broadcast has no value of its own, so its name serves as one.
    add(new Variable(id, name, Variable.BROADCAST_MESSAGE_TYPE), name)
  }
  for (const [id, comment] of Object.entries(record.comments ?? {})) {
    const { blockId, text, x, y, width, height, minimized } = comment
    // Without its block it stands alone instead of vanishing.
    const held = blockId && target.blocks.getBlock(blockId) ? blockId : null
    target.createComment(id, held, text, x, y, width, height, minimized)
  }
  const { tempo, volume, videoTransparency, x, y, direction, size, visible, currentCostume } = record
  const given = { tempo, volume, videoTransparency, x, y, direction, visible, currentCostume }
  // A number that was NaN when it was written comes back as null and leaves the default of the
  // target in place. 0 and false are values and do get through: a volume of 0 stays silent, and
  // visible false stays hidden.
  for (const [name, value] of Object.entries(given)) {
    if (value != null) Object.assign(target, { [name]: value })
  }
  // Set apart from the others because width and height have to follow the size.
  if (typeof size === 'number') Object.assign(target, { size, width: size, height: size })
  if (record.isLock !== undefined) target.isLock = record.isLock === true
  if (isRotationStyle(record.rotationStyle)) target.rotationStyle = record.rotationStyle
  target.isStage = record.isStage === true
}

function isRotationStyle(style: string | undefined): style is RotationStyle {
  return style === 'all around' || style === 'left-right' || style === "don't rotate"
}

const bitmapFormats = new Set(['png', 'bmp', 'jpeg', 'jpg', 'gif'])

async function readCostume(
  stored: StoredCostume,
  host: CostumeHost,
  projectVersion: number,
  archive?: Archive,
): Promise<CostumeRecord> {
  const { assetId, name, bitmapResolution, rotationCenterX, rotationCenterY } = stored
  const dataFormat = stored.dataFormat ?? stored.assetType?.runtimeFormat ?? 'png'
  // The record is filled before anything is loaded, because unpack may still change assetId and
  // md5 in it. Without md5ext the file name is put together: an assetId of a without any format
  // gives a.png.
  const costume = {
    assetId,
    name,
    bitmapResolution,
    rotationCenterX,
    rotationCenterY,
    skinId: null,
    dataFormat,
    md5: stored.md5ext ?? `${assetId}.${dataFormat}`,
  } satisfies CostumeRecord
  const format = dataFormat.toLowerCase()
  if (format === 'svg' || bitmapFormats.has(format)) {
    const type = format === 'svg' ? 'ImageVector' : 'ImageBitmap'
    // The name made from the id is tried before the stored one. Finding neither brings only a
    // warning, and loadCostume still gets its turn.
    if (!unpack(archive, host, type, costume, [`${assetId}.${dataFormat}`, costume.md5])) {
      console.warn(`Could not find costume file associated with the ${name} costume.`)
    }
  } else console.warn(`Unexpected file format for costume: ${dataFormat}`)
  // When loading gives nothing the plain record stays in the list, so the costumes after it keep
  // their numbers.
  return (await loadCostume(costume.md5, costume, host, projectVersion)) ?? costume
}

async function readSound(
  stored: StoredSound,
  runtime: Runtime,
  sprite: Sprite,
  archive?: Archive,
): Promise<SoundRecord> {
  const { assetId, name, format, rate, sampleCount, dataFormat = 'wav' } = stored
  const md5 = stored.md5ext ?? `${assetId}.${dataFormat}`
  const sound = { assetId, format, rate, sampleCount, name, md5, dataFormat } satisfies SoundRecord
  // Has to run before loadSound, which gets the same object and so sees the name that unpack may
  // have given it.
  if (!unpack(archive, runtime, 'Sound', sound, [md5])) {
    console.warn(`Could not find sound file associated with the ${name} sound.`)
  }
  return (await loadSound(sound, runtime, sprite)) ?? sound
}

/**
 * Puts an asset from the archive into the store; false when neither has it. Files of different projects can have the
 * same name, so a new one is named after its content.
 */
function unpack(
  archive: Archive | undefined,
  { storage }: Pick<CostumeHost, 'storage'>,
  type: AssetType,
  item: { assetId: string; dataFormat: string; md5: string },
  names: string[],
): boolean {
  // A bare document brings no files, so there is nothing to miss and no warning is due.
  if (!archive || !storage) return true
  const bytes = names.map(name => archive.file(name)).find(Boolean)
  const known = storage.get(item.assetId)
  // Without a file in the archive, the answer is whether the store knows the id. With equal bytes
  // the old name can stay. Otherwise the id is new or taken by another content, and the file is
  // stored under a name of its own.
  if (!bytes || (known && isSame(known.data, bytes))) return known !== undefined
  item.assetId = storage.cache(type, item.dataFormat, bytes)
  // Built from the new id, so it has to follow the line above; both names then lead to the same
  // bytes.
  item.md5 = `${item.assetId}.${item.dataFormat}`
  return true
}

function isSame(one: Uint8Array, other: Uint8Array): boolean {
  if (one.length !== other.length) return false
  for (let at = 0; at < one.length; at++) if (one[at] !== other[at]) return false
  return true
}

const mouseMenus = ['DISTANCETOMENU', 'DIRECTIONTOMENU', 'TOUCHINGOBJECTMENU', 'TOWARDS', 'TO']

/** Notes whether the program needs a mouse or keys, which tablets lack. */
function noteFeatures({ opcode, fields = {} }: StoredBlock, runtime: Runtime): void {
  // The first entry of a field is its value, so a TO field holding _mouse_ counts. The value is
  // looked at only for menus, since other blocks may carry the word in ordinary text.
  const namesMouse = () => mouseMenus.some(name => String(fields[name]?.[0] ?? '').includes('mouse'))
  if (opcode.includes('mouse') || (opcode.includes('menu') && namesMouse())) runtime.hasMouseBlocks = true
  if (opcode.includes('keypressed') || opcode.includes('keyoptions')) runtime.hasKeyboardBlocks = true
}

/** Older versions made a second monitor for a variable with a new name. No block and no variable has its id. */
function isStray({ id, opcode }: StoredMonitor, targets: DrawableTarget[]): boolean {
  // Other monitors show things like a position and have no variable to look for, so they are kept.
  if (opcode !== 'data_variable' && opcode !== 'data_listcontents') return false
  // A block that still uses the id is enough to keep the monitor, even when no target holds a
  // variable with it.
  const names = ({ fields }: BlockRecord) => Object.values(fields).some(field => field.id === id)
  return !targets.some(
    ({ variables, blocks }) => Object.hasOwn(variables, id) || Object.values(blocks._blocks).some(names),
  )
}

function readMonitor(stored: StoredMonitor, targets: DrawableTarget[], runtime: Runtime): void {
  const { opcode, spriteName, params = {}, visible, min, max, mode, width, height, x, y, value } = stored
  const named = spriteName ? targets.find(target => target.getName() === spriteName) : undefined
  if (spriteName && !named) {
    console.warn(
      `Tried to deserialize sprite specific monitor ${opcode} but could not find sprite ${spriteName}.`,
    )
  }
  // Gives the stored params the shape of block fields: VARIABLE: 'score' becomes an entry with the
  // name VARIABLE and the value score.
  const fields: BlockRecord['fields'] = Object.fromEntries(
    Object.entries(params).map(([name, value]) => [name, { name, value }]),
  )
  const monitor = blockRow(opcode)?.monitor
  // Only monitors of variables and lists have such a field. It decides below how the owner is
  // found, which id is used and whether the fields of a known block are overwritten.
  const variableField = monitor && 'variableIn' in monitor ? fields[monitor.variableIn] : undefined
  // Older works name no sprite beside a variable of its own.
  const owner = (variableField && ownerOfVariable(stored.id, [named, ...targets])) ?? named
  const targetId = owner?.id ?? null
  const info = runtime.monitorBlockInfo[opcode]
  // The monitor of a sprite's own value is named after the sprite, whose id may be another now.
  const id = !variableField && info?.isSpriteSpecific ? info.getId(targetId, fields) : stored.id
  const known = runtime.monitorBlocks.getBlock(id)
  if (known) {
    Object.assign(known, { isMonitored: visible, targetId })
    // The palette has made it with the first entry of its menu.
    for (const { name, value } of variableField ? [] : Object.values(fields))
      if (Object.hasOwn(known.fields, name)) known.fields[name]!.value = value
    // The block was changed directly and not through the container, which therefore has to be told
    // to forget what it worked out from the old fields.
    runtime.monitorBlocks.resetCache()
  } else {
    if (variableField) {
      // The monitor of a variable bears the id of the variable, so the field can point to it by
      // that id.
      variableField.id = id
      variableField.variableType = variableKindOf(variableField.name)
    }
    const block: BlockRecord = {
      id,
      opcode,
      inputs: {},
      fields,
      topLevel: true,
      next: null,
      parent: null,
      shadow: false,
      x: 0,
      y: 0,
      isMonitored: visible,
      targetId,
    }
    runtime.monitorBlocks.createBlock(block, runtime)
  }
  // Entries that are undefined or null are left out below instead of being passed on, so a list
  // monitor without min and max gets no slider limits. 0, false and empty text count as given.
  const given = {
    mode: mode as MonitorMode,
    sliderMin: min,
    sliderMax: max,
    width,
    height,
    x,
    y,
    value,
    visible,
  }
  runtime.requestAddMonitor(
    newMonitor({
      id,
      opcode,
      targetId,
      spriteName: owner?.getName() ?? spriteName ?? null,
      params,
      ...Object.fromEntries(
        Object.entries(given).filter(([, entry]) => entry !== undefined && entry !== null),
      ),
    }),
  )
}
