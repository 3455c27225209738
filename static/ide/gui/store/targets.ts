/*
 * Holds the VM's targets for the screens, split into the stage and the sprites by id, together
 * with the edited and the highlighted one. Each update brings the full list and replaces both
 * parts, so a target that isn't in it disappears. The records are shallow copies that are reused
 * between updates through a cache outside the state.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import type { TargetInfo } from '#ide/vm/drawable-target'
import { action } from './action'

export interface Targets {
  /** By id; `order` is the place among the sprites. */
  sprites: Record<string, TargetInfo & { order: number }>
  /**
   * An empty object when the list has no stage, so reading a field gives undefined instead of
   * failing.
   */
  stage: TargetInfo | Record<string, never>
  editingTarget?: string | null
  highlightedTargetId: string | null
  /**
   * Also set when null takes the frame away.
   */
  highlightedTargetTime: number | null
}

export const updateTargets = action(
  'scratch-gui/targets/UPDATE_TARGET_LIST',
  (targets: TargetInfo[], editingTarget: string | null) => ({ targets, editingTarget }),
  30,
)
/** Frames the sprite on the stage for a moment; null takes the frame away. */
export const highlightTarget = action('scratch-gui/targets/HIGHLIGHT_TARGET', (targetId: string | null) => ({
  targetId,
  updateTime: Date.now(),
}))

/**
 * Weak keys let a record go once its target is no longer used elsewhere.
 */
const ordered = new WeakMap<TargetInfo, TargetInfo & { order: number }>()

/** The same record as long as nothing changes. */
function withOrder(sprite: TargetInfo, order: number): TargetInfo & { order: number } {
  const known = ordered.get(sprite)
  // The copy is made once per target object and order, so changed top-level fields show only when
  // the target comes as a new object.
  if (known?.order === order) return known
  const record = { ...sprite, order }
  ordered.set(sprite, record)
  return record
}

const start: Targets = { sprites: {}, stage: {}, highlightedTargetId: null, highlightedTargetTime: null }

export function targets(state = start, action: UnknownAction): Targets {
  if (updateTargets.match(action)) {
    const { targets, editingTarget } = action.payload
    const sprites = targets.filter(target => !target.isStage)
    return {
      ...state,
      sprites: Object.fromEntries(sprites.map((sprite, order) => [sprite.id, withOrder(sprite, order)])),
      stage: targets.find(target => target.isStage) ?? {},
      editingTarget,
    }
  }
  if (highlightTarget.match(action))
    return {
      ...state,
      highlightedTargetId: action.payload.targetId,
      highlightedTargetTime: action.payload.updateTime,
    }
  return state
}
