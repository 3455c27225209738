import type { VariableKind } from '#common/blocks/row'

export type VariableScope = 'global' | 'local'

/** What the page around the blocks does for them. Whoever makes a workspace sets them on the library first. */
export interface BlockHooks {
  /** Asks for a name; calls back with it, the names already in use in the project, and who shall see the variable. */
  prompt(
    message: string,
    defaultValue: string,
    callback: (name: string | null, taken?: readonly string[], scope?: VariableScope) => void,
    title?: string,
    kind?: string,
  ): void
  confirm(message: string, callback: (confirmed: boolean) => void): void
  alert(message: string, callback?: () => void): void
  /** The names that variables of a kind have anywhere in the project. */
  namesInUse?(kind: VariableKind): readonly string[]
  /** How many blocks of the sprites that are not shown name this variable. */
  usesElsewhere?(variableId: string): number
  /** Whether a locked script of any sprite names this variable. */
  usedByLocked?(variableId: string): boolean
  /** Marks the sprites that send or receive a message, by its id, or clears the marks. Without it no menu offers that. */
  forBroadcastTarget?(kind: 'SHOW_SENDERS' | 'SHOW_RECEIVERS' | 'CLEAR', message: string): void
}

/** The browser's own dialogs, until a page sets better ones. */
export const plainHooks: BlockHooks = {
  prompt: (message, defaultValue, callback) => callback(window.prompt(message, defaultValue)),
  confirm: (message, callback) => callback(window.confirm(message)),
  alert(message, callback) {
    window.alert(message)
    callback?.()
  },
}
