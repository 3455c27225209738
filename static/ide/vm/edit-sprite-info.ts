import { callAutoSaveHook } from './auto-save-hook'
import type { DrawableTarget, SpriteInfo, SpriteInfoState } from './drawable-target'
import { reportOn } from './report-on'
import { setEditingTarget } from './tell-screens'
import type { VirtualMachine } from './virtual-machine'

/** An edit as the screens post it. */
export interface PostedSpriteInfo extends SpriteInfo {
  /** One of many records of a moving drag, which need not all be mirrored. */
  ignore?: boolean
}

interface UndoEntry {
  targetId: string
  /** What the sprite was like before. */
  oldData: SpriteInfoState
  /** What was posted. */
  newData: PostedSpriteInfo
}

/** What a machine's undo steps and its drag are made of. Nobody else knows them. */
interface SpriteInfoEdits {
  /** Oldest first. */
  undo: UndoEntry[]
  /** What was undone, the latest last. */
  redo: UndoEntry[]
  /** Of the latest edit, which may still go on. None if that changed nothing yet. */
  latest?: UndoEntry
  drag?: {
    target: DrawableTarget
    before: SpriteInfoState
    /** All that was posted since; none in a running program, whose stop puts the sprite back. */
    posted?: PostedSpriteInfo
  }
}

const maxUndoSteps = 100
const edits = new WeakMap<VirtualMachine, SpriteInfoEdits>()

function editsOf(vm: VirtualMachine): SpriteInfoEdits {
  const known = edits.get(vm)
  if (known) return known
  const fresh: SpriteInfoEdits = { undo: [], redo: [] }
  edits.set(vm, fresh)
  return fresh
}

const infoFields = ['x', 'y', 'direction', 'draggable', 'rotationStyle', 'visible', 'size'] as const

/** Changes a sprite so that no later stop undoes it. */
function apply(target: DrawableTarget, info: SpriteInfo): void {
  target.postSpriteInfo(info)
  target.keepEdit(infoFields.filter(field => info[field] !== undefined))
}

/** An edit that goes on, such as a turn of the dial, stays one undo step. */
export function postSpriteInfo(vm: VirtualMachine, info: PostedSpriteInfo, goesOn = false): void {
  const { editingTarget } = vm
  const own = editsOf(vm)
  if (own.drag) {
    const { drag } = own
    const dragged = drag.target
    vm.emit('UPDATE_SPRITE_INFO', { ...info, spriteId: dragged.id })
    if (vm.runtime.isPlaying()) {
      dragged.saveState()
      dragged.postSpriteInfo(info)
    } else {
      // The last record of a drag may tell only that the sprite is visible, and redo has to move it too.
      drag.posted = { ...drag.posted, ...info }
      apply(dragged, info)
    }
    if (info.force) vm.emit('UPDATE_EDITING_SPRITE', dragged.id)
    return
  }
  own.redo = []
  if (!editingTarget) return
  const { id } = editingTarget
  vm.emit('UPDATE_SPRITE_INFO', { ...info, spriteId: id })
  vm.emit('UPDATE_EDITING_SPRITE', 'visible' in info && !info.visible ? null : id)
  if (info.ignore && vm.runtime.isPlaying()) {
    // A drag in the program that another IDE runs, whose stop puts the sprite back there, too.
    editingTarget.saveState()
    editingTarget.postSpriteInfo(info)
    return
  }
  const oldData = editingTarget.getSpriteInfoState()
  apply(editingTarget, info)
  const last = own.undo.at(-1)
  if (!goesOn) own.latest = undefined
  if (last?.targetId === id && isSameRecord(last.newData, info)) return
  if (last && last === own.latest && last.targetId === id && hasSameFields(last.newData, info)) {
    last.newData = info
  } else {
    own.latest = { targetId: id, oldData, newData: info }
    remember(vm, own.latest)
  }
  callAutoSaveHook(vm)
}

function remember(vm: VirtualMachine, entry: UndoEntry): void {
  const { undo } = editsOf(vm)
  undo.push(entry)
  if (undo.length > maxUndoSteps) undo.shift()
}

const hasSameFields = (one: object, other: object): boolean =>
  Object.keys(one).join() === Object.keys(other).join()

/** Values compare loosely: the screens post numbers as texts too. */
function isSameRecord(one: object, other: object): boolean {
  const values = one as Record<string, unknown>
  const entries = Object.entries(other)
  return (
    entries.length === Object.keys(one).length &&
    // biome-ignore lint/suspicious/noDoubleEquals: see above
    entries.every(([key, value]) => Object.hasOwn(values, key) && values[key] == value)
  )
}

/** The stage begins to drag a sprite or one of its clones, and the sprite becomes the edited one. */
export function startDrag(vm: VirtualMachine, targetId: string): void {
  const target = vm.runtime.getTargetById(targetId)
  if (!target) return
  target.startDrag()
  editsOf(vm).drag = { target, before: target.getSpriteInfoState() }
  setEditingTarget(vm, target.sprite.clones[0]!.id)
}

/** The drag ends also when its target has gone meanwhile: a clone at a stop, or a deleted sprite. */
export function stopDrag(vm: VirtualMachine, targetId: string): void {
  const own = editsOf(vm)
  const { drag } = own
  own.drag = undefined
  const target = vm.runtime.getTargetById(targetId)
  if (!target) return
  target.stopDrag()
  if (!drag?.posted || isAsBefore(target, drag.before)) return
  own.redo = []
  remember(vm, { targetId, oldData: drag.before, newData: drag.posted })
}

/** Whoever only held the sprite has moved it by a rounding error at most. */
function isAsBefore({ x, y, visible }: DrawableTarget, before: SpriteInfoState): boolean {
  return visible === before.visible && Math.hypot(x - before.x, y - before.y) < 1e-6
}

export function undoSpriteOption(vm: VirtualMachine): boolean {
  const { undo, redo } = editsOf(vm)
  return replay(vm, undo, redo, ({ oldData, newData }) => {
    // Only what the edit changed: a run may have moved the sprite at that time, and was undone since.
    const changed = infoFields.filter(field => newData[field] !== undefined)
    return Object.fromEntries(changed.map(field => [field, oldData[field]]))
  })
}

export function redoSpriteOption(vm: VirtualMachine): boolean {
  const { undo, redo } = editsOf(vm)
  return replay(vm, redo, undo, ({ newData }) => newData)
}

/** Applies the last entry whose target is still there, and moves it to the other stack. */
function replay(
  vm: VirtualMachine,
  from: UndoEntry[],
  to: UndoEntry[],
  infoOf: (entry: UndoEntry) => SpriteInfo,
): boolean {
  for (let entry = from.pop(); entry; entry = from.pop()) {
    const target = vm.runtime.getTargetById(entry.targetId)
    if (!target) continue
    const info = infoOf(entry)
    apply(target, info)
    if (target === vm.editingTarget) vm.emit('UPDATE_EDITING_SPRITE', target.visible ? target.id : null)
    reportOn(vm, target, () => {
      vm.reportChange('updateSpriteInfo', { ...info, ignore: false, force: true, spriteId: target.id })
    })
    to.push(entry)
    return true
  }
  return false
}

export const hasUndoStack = (vm: VirtualMachine): boolean => editsOf(vm).undo.length > 0
export const hasRedoStack = (vm: VirtualMachine): boolean => editsOf(vm).redo.length > 0

export function resetUndoRedoStack(vm: VirtualMachine): void {
  Object.assign(editsOf(vm), { undo: [], redo: [] })
}

/** A deleted sprite takes its history along. */
export function dropUndoEntries(vm: VirtualMachine, targetId: string): void {
  const own = editsOf(vm)
  own.redo = own.redo.filter(entry => entry.targetId !== targetId)
  own.undo = own.undo.filter(entry => entry.targetId !== targetId)
}
