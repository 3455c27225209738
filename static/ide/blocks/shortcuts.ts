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

const { UNDO, REDO } = Blockly.ShortcutItems.names

const nextFrame = () => new Promise<void>(done => requestAnimationFrame(() => setTimeout(done)))

/**
 * The library does what a menu says a frame after the choice, and can undo it a frame after that. An undo in between
 * would take back the step before.
 */
for (const name of [UNDO, REDO])
  changeShortcut(name, ({ callback }) => ({
    callback(workspace, event, ...more) {
      event.preventDefault()
      void nextFrame()
        .then(nextFrame)
        .then(() => callback!(workspace, event, ...more))
      return true
    },
  }))
