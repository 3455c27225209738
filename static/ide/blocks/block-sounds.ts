import type * as Blockly from 'blockly/core'
import { whenIdle } from '#common/when-idle'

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

/** Opens it after the first press among the blocks: no block that is dragged waits for that. */
export function soundAfterFirstPress(
  workspace: Blockly.WorkspaceSvg,
  media: string,
  open: () => AudioContext | undefined,
): void {
  const prepare = () => {
    const audio = workspace.getAudioManager()
    // The page goes on with the context when this workspace has gone.
    Object.assign(audio, { context: open(), dispose() {} })
    for (const name of names) void audio.load([`${media}${name}.mp3`], name)
  }
  workspace
    .getInjectionDiv()
    .addEventListener('pointerup', () => whenIdle(prepare), { capture: true, once: true })
}
