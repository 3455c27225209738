/*
 * Repeats on this page the changes that another IDE reports, so that the project here follows that
 * one. `synCaptureEvent` drops a change that is sent again and queues the rest; in its turn, `run`
 * looks up the entry by event name, checks the data against `needs`, applies the `to` rule and
 * only then calls the entry. Two things outlive a single change: the last id, and the mark
 * `lostIn`, which a sprite switch sets or clears and which holds back changes meant for the edited
 * sprite. Order matters, since such changes rely on the switch that came before them.
 */
import { chooseCostume } from '#ide/vm/edit-costumes'
import { errorText, logFailure } from '../log'
import { dropLastLook } from '../paint/passing-pictures'
import type { IdeSession } from '../session/session'
import { showGuiState } from './follow-gui-state'
import { inTurn, openProject } from './in-turn'
import { pixelsOf } from './mirrored-picture'
import * as blocks from './replay-blocks'

/**
 * Spelled as `typeof` spells them, because `isOfKind` compares them directly with its result.
 */
type Kind = 'string' | 'number' | 'boolean' | 'object'

/** A change of another IDE, as it is repeated here. */
interface Repeat {
  /** The kind of its data, or of the fields that the data must have. */
  needs: Kind | Record<string, Kind>
  /** It goes to the sprite that the other IDE edits, or to `targetId`, if that is edited. */
  to?: 'edited' | 'targetId'
  // biome-ignore lint/suspicious/noExplicitAny: of the kind that it needs
  run(session: IdeSession, data: any): unknown
}

/** By the names that the IDE of a teacher sends and understands, however they are spelled. */
export const repeats: Record<string, Repeat> = {
  updateBlock: { to: 'edited', needs: 'string', run: blocks.takeScript },
  delBlock: { to: 'edited', needs: { id: 'string' }, run: blocks.deleteBlock },
  deletedBlock: { to: 'edited', needs: 'string', run: (session, id) => blocks.deleteBlock(session, { id }) },
  delAllBlocks: { to: 'edited', needs: {}, run: blocks.deleteAll },
  cleanUpWS: { to: 'edited', needs: {}, run: blocks.cleanUp },
  updateAcitonIcon: { needs: { type: 'string', state: 'boolean' }, run: blocks.pressTool },
  scrollFlyout: { needs: { y: 'number' }, run: blocks.scrollPalette },
  updateFlyoutCheckbox: { needs: { blockId: 'string', value: 'boolean' }, run: blocks.tickMonitor },
  updateFlyoutVisible: { needs: { visible: 'boolean' }, run: blocks.showPalette },
  updataWorkspaceMetrics: { needs: 'string', run: blocks.showViews },

  updateGui: { needs: 'object', run: showGuiState },
  setHideLockBlocks: { needs: { hide: 'boolean' }, run: ({ vm }, { hide }) => vm.setHideLockBlocks(hide) },

  addCostume: {
    to: 'edited',
    needs: { assetId: 'string', dataFormat: 'string', name: 'string' },
    // The file name is joined from two checked fields: `abc` and `svg` give `abc.svg`. The whole
    // data goes along as the costume, with fields that `needs` does not list.
    run: ({ vm }, costume) => vm.addCostume(`${costume.assetId}.${costume.dataFormat}`, costume),
  },
  duplicateCostume: {
    to: 'targetId',
    needs: { costumeIndex: 'number' },
    run: ({ vm }, { costumeIndex }) => vm.duplicateCostume(costumeIndex),
  },
  deleteCostume: {
    to: 'targetId',
    needs: { costumeIndex: 'number' },
    run: ({ vm }, { costumeIndex }) => vm.deleteCostume(costumeIndex),
  },
  renameCostume: {
    to: 'edited',
    needs: { costumeIndex: 'number', costumeName: 'string' },
    run: ({ vm }, { costumeIndex, costumeName }) => vm.renameCostume(costumeIndex, costumeName),
  },
  updateCostumeIndex: {
    to: 'targetId',
    needs: { costumeIndex: 'number' },
    run(session, data) {
      const { editingTarget } = session.vm
      // `run` has already turned away a change without an edited sprite, or for another one. The
      // costume is chosen before the GUI state that came with it is shown.
      if (editingTarget) chooseCostume(editingTarget, data.costumeIndex)
      showGuiState(session, data)
    },
  },
  reorderCostume: {
    needs: { targetId: 'string', index: 'number', newIndex: 'number' },
    run: ({ vm }, { targetId, index, newIndex }) => vm.reorderCostume(targetId, index, newIndex),
  },
  updateImage: {
    to: 'edited',
    needs: { index: 'number', image: 'string', rotationCenterX: 'number', rotationCenterY: 'number' },
    // `isVector` is not in `needs`, so data without it counts as a bitmap. Only a bitmap has to be
    // turned into pixels first, and the change stays unfinished while that is awaited.
    async run({ vm }, { isVector, index, image, rotationCenterX: x, rotationCenterY: y }) {
      if (isVector) vm.updateSvg(index, image, x, y)
      else vm.updateBitmap(index, await pixelsOf(image), x, y, 1)
      // Comes after the update, so that the costume is looked up as it is by then. Nothing waits
      // for the result.
      void dropLastLook(vm, vm.editingTarget?.getCostumes()[index])
    },
  },

  addSound: { to: 'edited', needs: { name: 'string' }, run: ({ vm }, sound) => vm.addSound(sound) },
  duplicateSound: {
    to: 'targetId',
    needs: { soundIndex: 'number' },
    run: ({ vm }, { soundIndex }) => vm.duplicateSound(soundIndex),
  },
  deleteSound: {
    to: 'targetId',
    needs: { soundIndex: 'number' },
    run: ({ vm }, { soundIndex }) => vm.deleteSound(soundIndex),
  },
  renameSound: {
    to: 'edited',
    needs: { soundIndex: 'number', soundName: 'string' },
    run: ({ vm }, { soundIndex, soundName }) => vm.renameSound(soundIndex, soundName),
  },
  updateSoundIndex: { to: 'targetId', needs: { soundIndex: 'number' }, run: showGuiState },
  reorderSound: {
    needs: { targetId: 'string', index: 'number', newIndex: 'number' },
    run: ({ vm }, { targetId, index, newIndex }) => vm.reorderSound(targetId, index, newIndex),
  },

  addSprite: {
    needs: { spriteId: 'string', spriteJSON: 'string' },
    // The id of the other IDE is passed on, since later changes name the sprite by it. Note the
    // order: the JSON comes first.
    run: ({ vm }, { spriteId, spriteJSON }) => vm.addSprite(spriteJSON, spriteId),
  },
  duplicateSprite: {
    needs: { targetId: 'string', newTargetId: 'string' },
    run: ({ vm }, { targetId, newTargetId }) => vm.duplicateSprite(targetId, newTargetId),
  },
  renameSprite: {
    needs: { spriteId: 'string', spriteName: 'string' },
    run: ({ vm }, { spriteId, spriteName }) => vm.renameSprite(spriteId, spriteName),
  },
  deleteSprite: { needs: { targetId: 'string' }, run: ({ vm }, { targetId }) => vm.deleteSprite(targetId) },
  reorderTarget: {
    needs: { index: 'number', newIndex: 'number' },
    run: ({ vm }, { index, newIndex }) => vm.reorderTarget(index, newIndex),
  },
  updateSpriteInfo: {
    needs: { spriteId: 'string' },
    run({ vm }, { spriteId, ...info }) {
      // One event has two uses. `{ spriteId: 'a' }` alone leaves `info` empty and is a switch to
      // that sprite; `{ spriteId: 'a', x: 10 }` leaves `{ x: 10 }` and changes its properties.
      const isSwitch = Object.keys(info).length === 0
      const isKnown = vm.runtime.getTargetById(spriteId)?.isOriginal === true
      // Only a switch moves the mark. It holds the project instead of a plain flag, so that it no
      // longer matches in `run` once another project is open.
      if (isSwitch) lostIn = isKnown ? undefined : openProject()
      if (!isKnown) return
      // `postSpriteInfo` is given no sprite id, so the sprite must become the edited one first.
      vm.setEditingTarget(spriteId)
      if (!isSwitch) vm.postSpriteInfo(info)
    },
  },

  postIOData: {
    needs: { device: 'string', data: 'object' },
    run: ({ vm }, { device, data }) => vm.postIOData(device, data),
  },
  toggleScript: {
    to: 'edited',
    needs: { blockId: 'string' },
    run({ vm }, { blockId }) {
      // A block that the edited sprite does not have is passed over without a log entry.
      if (vm.editingTarget?.blocks.getBlock(blockId)) vm.runtime.toggleScript(blockId, { stackClick: true })
    },
  },
  runtimeStopAll: { needs: {}, run: ({ vm }) => vm.runtime.stopAll() },
}

/**
 * The project in which the other IDE edits a sprite that is missing here. Until its next switch, what goes to that
 * sprite goes nowhere.
 */
let lostIn: object | undefined

/** Of the change that came last: the other IDE sends it again until it is answered, and only then the next one. */
let lastId: unknown

/** Repeats a change that another IDE has reported, after those before it. */
export function synCaptureEvent(session: IdeSession, event: unknown): void {
  const { id } = Object(event) as { id?: unknown }
  // With the ids 7, 7, 8 the second 7 stops here. A change without an id is never taken for a
  // repetition.
  if (id !== undefined && id === lastId) return
  // Noted before the change has run, so one that is still waiting or has failed is not run again
  // when it is resent. A change without an id leaves the last one remembered.
  lastId = id ?? lastId
  inTurn(() => run(session, event))
}

/**
 * Runs one change in its turn. Whatever goes wrong in the lookup, the check or the change itself
 * ends in the log.
 */
async function run(session: IdeSession, event: unknown): Promise<void> {
  const { eventType, data } = Object(event) as { eventType?: unknown; data?: unknown }
  try {
    // An inherited name such as `toString` must not count as an entry, hence the test for an own
    // property.
    const repeat = Object.hasOwn(repeats, String(eventType)) ? repeats[String(eventType)] : undefined
    if (!repeat || !fits(data, repeat.needs)) throw new Error('no change that is known here')
    const { editingTarget } = session.vm
    // Read in the change's own turn, so a switch queued before it has already taken effect.
    // Dropping a change here is normal and is not logged.
    if (repeat.to && (lostIn === openProject() || !editingTarget)) return
    // The cast holds because each entry with `targetId` also needs a numeric field, so data that
    // is null or missing has failed `fits` before.
    if (repeat.to === 'targetId' && (data as { targetId?: unknown }).targetId !== editingTarget?.id) return
    // Without the `await`, a change that fails later would slip past the `catch`.
    await repeat.run(session, data)
  } catch (error) {
    logFailure('replay', ['capture'], `${eventType}: ${errorText(error)}`)
  }
}

/**
 * Checks only what is listed: further fields pass, and with `{}` even missing data does.
 * `Object(data)` lets null or undefined be asked for a field, which then fails its kind.
 */
function fits(data: unknown, needs: Repeat['needs']): boolean {
  if (typeof needs === 'string') return isOfKind(data, needs)
  return Object.entries(needs).every(([name, kind]) => isOfKind(Object(data)[name], kind))
}

function isOfKind(value: unknown, kind: Kind): boolean {
  // `typeof` alone would accept null as an object and NaN as a number. Arrays still pass as
  // objects.
  return typeof value === kind && value !== null && !Number.isNaN(value)
}
