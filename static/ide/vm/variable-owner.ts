import type { DrawableTarget } from './drawable-target'

/** The first of these that has the variable for itself alone. The stage's are everybody's, and have no owner. */
export function ownerOfVariable(
  variableId: string,
  targets: Iterable<DrawableTarget | undefined>,
): DrawableTarget | undefined {
  for (const target of targets)
    if (target && !target.isStage && Object.hasOwn(target.variables, variableId)) return target
  return undefined
}
