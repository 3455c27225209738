/*
 * Works out from the threads which scripts to light up. One pass collects the ids of glowing
 * blocks and of procedure callers, then each id is turned into its script. Callers are looked up
 * in the edited sprite alone, other blocks in the flyout too.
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
  const [blocks, callers] = [new Set<string>(), new Set<string>()]
  for (const thread of threads) {
    const { target, isKilled, requestScriptGlowInFrame, stackClick } = thread
    if (isKilled || target.sprite !== editingTarget?.sprite) continue
    if (!requestScriptGlowInFrame && !stackClick) continue
    blocks.add(thread.blockGlowInFrame)
    if (thread.procedureCallerGlow) callers.add(thread.procedureCallerGlow)
  }
  const own = editingTarget?.blocks
  const scripts = [
    ...[...blocks].map(block => own?.getTopLevelScript(block) ?? flyoutBlocks.getTopLevelScript(block)),
    ...[...callers].map(block => own?.getTopLevelScript(block)),
  ]
  // Lookups that found nothing are dropped, and two blocks of one script leave a single entry.
  return new Set(scripts.filter(script => typeof script === 'string'))
}
