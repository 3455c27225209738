/*
 * Goes through the threads once and collects the scripts they light up, looking in the thread's
 * own target before the flyout. Threads that were killed, belong to another sprite, or neither ask
 * to glow nor were clicked are passed over.
 */
import type { BlockContainer } from './block-container'
import type { DrawableTarget } from './drawable-target'
import type { Thread } from './engine/thread'

/** The scripts of the edited sprite that have to glow. Clones glow their sprite's scripts. */
export function glowingScripts(
  threads: readonly Thread[],
  editingTarget: DrawableTarget | undefined,
  flyoutBlocks: BlockContainer,
): Set<string> {
  const scripts = new Set<string>()
  for (const thread of threads) {
    const { target, isKilled, requestScriptGlowInFrame, stackClick } = thread
    if (isKilled || target.sprite !== editingTarget?.sprite) continue
    if (!requestScriptGlowInFrame && !stackClick) continue
    // A thread without a block to glow falls back on its top block.
    const block = thread.blockGlowInFrame ?? thread.topBlock
    const script = target.blocks.getTopLevelScript(block) ?? flyoutBlocks.getTopLevelScript(block)
    const caller = target.blocks.getTopLevelScript(thread.procedureCallerGlow)
    if (script) scripts.add(script)
    if (caller) scripts.add(caller)
  }
  return scripts
}
