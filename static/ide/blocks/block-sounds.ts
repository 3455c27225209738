import type * as Blockly from 'blockly/core'

const names = ['click', 'disconnect', 'delete']

/** The library would open the computer's sound for every workspace that it makes, and the page stands still meanwhile. */
export function withoutSound<Made>(make: () => Made): Made {
  const { AudioContext } = globalThis
  Object.assign(globalThis, { AudioContext: undefined })
  try {
    return make()
  } finally {
    Object.assign(globalThis, { AudioContext })
  }
}

/** Opens it at the first press among the blocks: before that nothing sounds. */
export function soundAtFirstPress(workspace: Blockly.WorkspaceSvg, media: string): void {
  const open = () => {
    const audio = workspace.getAudioManager()
    Object.assign(audio, { context: new AudioContext() })
    for (const name of names) void audio.load([`${media}${name}.mp3`], name)
  }
  workspace.getInjectionDiv().addEventListener('pointerdown', open, { capture: true, once: true })
}
