import type { CostumeRecord } from './costume'
import type { DrawableTarget } from './drawable-target'
import type { GraphicEffects } from './graphic-effects'
import { copyValue, type Variable, type VariableValue } from './variable'

const plainFields = [
  'x',
  'y',
  'direction',
  'draggable',
  'visible',
  'size',
  'currentCostume',
  'rotationStyle',
  'marked',
  'volume',
  'soundEffects',
  'tempo',
  'videoTransparency',
  'videoState',
] as const

type PlainField = (typeof plainFields)[number]
export type RunStartField = PlainField | 'effects'

/** What a target was like when the run began; a stop brings it back. */
export interface RunStartState extends Pick<DrawableTarget, PlainField> {
  effects: GraphicEffects
  /** What `currentCostume` stands for: costumes may be deleted or moved meanwhile. */
  costume: CostumeRecord | undefined
  /** Values by variable id. The variables themselves stay: some may be made or deleted meanwhile. */
  variables: Map<string, VariableValue>
  customState: Record<string, unknown>
}

export function takeState(target: DrawableTarget): RunStartState {
  const state = {
    effects: { ...target.effects },
    costume: target.getCurrentCostume(),
    variables: new Map<string, VariableValue>(),
    customState: { ...target._customState },
  } as RunStartState
  for (const field of plainFields) copyField(target, state, field)
  for (const { id, value } of Object.values(target.variables)) state.variables.set(id, copyValue(value))
  return state
}

/** Puts the fields back without telling the renderer in between. */
export function restoreState(target: DrawableTarget, state: RunStartState): void {
  Object.assign(target.effects, state.effects)
  for (const field of plainFields) copyField(state, target, field)
  target.currentCostume = costumeAtRest(target)
  target.width = state.size
  target.height = state.size
  for (const [id, value] of state.variables) {
    if (Object.hasOwn(target.variables, id)) setValue(target.variables[id]!, value)
  }
}

/** The place of the costume that the target wears after the next stop. */
export function costumeAtRest(target: DrawableTarget): number {
  const { state, currentCostume } = target
  const costumes = target.getCostumes()
  const place = state?.costume ? costumes.indexOf(state.costume) : -1
  return place >= 0
    ? place
    : Math.max(0, Math.min(state?.currentCostume ?? currentCostume, costumes.length - 1))
}

export function keepFields(
  target: DrawableTarget,
  state: RunStartState,
  fields: readonly RunStartField[],
): void {
  for (const field of fields) {
    if (field === 'effects') state.effects = { ...target.effects }
    else copyField(target, state, field)
    if (field === 'currentCostume') state.costume = target.getCurrentCostume()
  }
}

function copyField<Field extends PlainField>(
  from: Pick<RunStartState, Field>,
  to: Pick<RunStartState, Field>,
  field: Field,
): void {
  to[field] = from[field]
}

function setValue(variable: Variable, value: VariableValue): void {
  variable.value = value
  variable._monitorUpToDate = false
}
