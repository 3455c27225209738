import type { ArgumentsOf, BlockPackage, Hats, NamedId, Operations } from '../block-package'
import type { BlockUtility } from '../engine/block-utility'
import type { Thread } from '../engine/thread'
import { toNumber, toText } from '../engine/values'

type Message = ArgumentsOf<'event_broadcast'>

/** Messages are known by their names: a sprite from another project has ids of its own for them. */
function send({ BROADCAST_INPUT }: Message, { runtime }: BlockUtility): Thread[] {
  const name = isNamedId(BROADCAST_INPUT) ? BROADCAST_INPUT.name : toText(BROADCAST_INPUT)
  return runtime.startHats('event_whenbroadcastreceived', { BROADCAST_OPTION: name }) ?? []
}

/** From the menu; a reporter gives a text. */
function isNamedId(message: unknown): message is NamedId {
  return typeof message === 'object' && message !== null && 'name' in message
}

function broadcast(args: Message, util: BlockUtility): void {
  send(args, util)
}

function broadcastAndWait(args: Message, util: BlockUtility): void {
  const { memory } = util
  memory.started ??= send(args, util)
  waitForScripts(memory.started, util)
}

/** Waits until all of the scripts have ended or been restarted. */
export function waitForScripts(started: Thread[], util: BlockUtility): void {
  if (started.some(thread => util.runtime.isActiveThread(thread))) util.againSoon()
}

function isGreaterThan(
  { WHENGREATERTHANMENU, VALUE }: ArgumentsOf<'event_whengreaterthan'>,
  { runtime }: BlockUtility,
): boolean {
  const measured =
    toText(WHENGREATERTHANMENU).toUpperCase() === 'TIMER'
      ? (runtime.ioDevices.clock?.projectTimer() ?? 0)
      : runtime.getLoudness()
  return measured > toNumber(VALUE)
}

export class EventBlocks implements BlockPackage {
  getPrimitives() {
    return {
      event_broadcast: broadcast,
      event_broadcastandwait: broadcastAndWait,
      event_whengreaterthan: isGreaterThan,
    } satisfies Operations
  }

  getHats() {
    return {
      event_whenflagclicked: { restartExistingThreads: true },
      event_whenkeypressed: { restartExistingThreads: false },
      event_whenthisspriteclicked: { restartExistingThreads: true },
      event_whenstageclicked: { restartExistingThreads: true },
      event_whenbackdropswitchesto: { restartExistingThreads: true },
      event_whengreaterthan: { restartExistingThreads: false, edgeActivated: true },
      event_whenbroadcastreceived: { restartExistingThreads: true },
    } satisfies Hats
  }
}
