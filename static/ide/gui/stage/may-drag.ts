/** What decides over drags, as it is at the moment. */
export interface Situation {
  /** The stage is part of the editor, and no script runs. */
  isEditing: boolean
  /** The run button is on. */
  isToggleOn: boolean
  /** Scripts run, other than those that fetch the values of monitors. */
  areScriptsRunning: boolean
}

/** In the editor every sprite can be moved while the program rests; otherwise only those that the program lets go. */
export function mayDrag(target: { isLock: boolean; draggable: boolean }, situation: Situation): boolean {
  if (target.isLock) return false
  const { isEditing, isToggleOn, areScriptsRunning } = situation
  return target.draggable || (isEditing && !isToggleOn && !areScriptsRunning)
}
