import * as Blockly from 'blockly/core'

const { registry } = Blockly.ShortcutRegistry
type Shortcut = Blockly.ShortcutRegistry.KeyboardShortcut

/** Changes what the library does at a shortcut; its keys stay. */
export function changeShortcut(name: string, change: (shortcut: Shortcut) => Partial<Shortcut>) {
  const shortcut = registry.getRegistry()[name]!
  const keyCodes = registry.getKeyCodesByShortcutName(name)
  registry.unregister(name)
  registry.register({ ...shortcut, keyCodes, ...change(shortcut) })
}
