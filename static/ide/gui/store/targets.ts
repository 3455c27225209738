import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

/** A sprite or the stage as the VM describes it. */
export interface TargetRecord {
  id: string
  name: string
  isStage: boolean
  [key: string]: unknown
}

export interface Targets {
  /** By id; `order` is the place among the sprites. */
  sprites: Record<string, TargetRecord & { order: number }>
  stage: TargetRecord | Record<string, never>
  editingTarget?: string | null
  highlightedTargetId: string | null
  highlightedTargetTime: number | null
}

export const updateTargets = action(
  'scratch-gui/targets/UPDATE_TARGET_LIST',
  (targets: TargetRecord[], editingTarget: string | null) => ({ targets, editingTarget }),
  30,
)
/** Frames the sprite on the stage for a moment; null takes the frame away. */
export const highlightTarget = action('scratch-gui/targets/HIGHLIGHT_TARGET', (targetId: string | null) => ({
  targetId,
  updateTime: Date.now(),
}))

const start: Targets = { sprites: {}, stage: {}, highlightedTargetId: null, highlightedTargetTime: null }

export function targets(state = start, action: UnknownAction): Targets {
  if (updateTargets.match(action)) {
    const { targets, editingTarget } = action.payload
    const sprites = targets.filter(target => !target.isStage)
    return {
      ...state,
      sprites: Object.fromEntries(sprites.map((sprite, order) => [sprite.id, { ...sprite, order }])),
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
