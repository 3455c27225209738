const mostSteps = 99
/** Bytes; long sounds would fill the memory before they have that many steps. */
const mostMemory = 200_000_000

/** What a sound was before its last edits, and what was undone. */
export class EditHistory<State> {
  #undoStack: State[] = []
  #redoStack: State[] = []

  constructor(readonly sizeOf: (state: State) => number) {}

  get canUndo(): boolean {
    return this.#undoStack.length > 0
  }

  get canRedo(): boolean {
    return this.#redoStack.length > 0
  }

  /** An edit has taken this state's place. */
  remember(state: State): void {
    this.#redoStack = []
    this.#undoStack.push(state)
    let memory = this.#undoStack.reduce((sum, kept) => sum + this.sizeOf(kept), 0)
    while (this.#undoStack.length > mostSteps || memory > mostMemory)
      memory -= this.sizeOf(this.#undoStack.shift()!)
  }

  /** Answers the state to go back to. */
  undo(present: State): State | undefined {
    if (this.canUndo) this.#redoStack.push(present)
    return this.#undoStack.pop()
  }

  redo(present: State): State | undefined {
    if (this.canRedo) this.#undoStack.push(present)
    return this.#redoStack.pop()
  }
}
