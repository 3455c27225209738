import { type ArgumentsOf, type BlockPackage, monitoredBlocks, type Operations } from '../block-package'
import type { DrawableTarget } from '../drawable-target'
import type { BlockUtility } from '../engine/block-utility'
import { compiled } from '../engine/code'
import type { Thread } from '../engine/thread'
import { isWhiteSpace, toNumber, toText } from '../engine/values'
import type { Runtime } from '../runtime'
import { waitForScripts } from './event'
import { TextBoxes } from './text-boxes'

type Message = ArgumentsOf<'looks_say'>
type TimedMessage = ArgumentsOf<'looks_sayforsecs'>

const longestText = 330

/** Numbers that are not whole show two decimals. Smaller ones would look like 0, as what is left of a sum should. */
function shownText(value: unknown): string {
  if (typeof value === 'number' && Math.abs(value) < 1e-10) return '0'
  const isShortened = typeof value === 'number' && !Number.isInteger(value) && Math.abs(value) >= 0.01
  const text = isShortened ? value.toFixed(2) : toText(value)
  return text.slice(0, longestText)
}

/** The place of a costume or backdrop: by number from 1, by name, or by one of the menu's own words. */
function costumeIndex(
  target: DrawableTarget,
  wanted: unknown,
  kind: 'costume' | 'backdrop',
): number | undefined {
  if (typeof wanted === 'number') return wanted - 1
  const name = toText(wanted)
  const index = target.getCostumeIndexByName(name)
  if (index >= 0) return index
  if (name === `next ${kind}`) return target.currentCostume + 1
  if (name === `previous ${kind}`) return target.currentCostume - 1
  if (kind === 'backdrop' && name === 'random backdrop') return otherIndex(target)
  return isWhiteSpace(name) || Number.isNaN(Number(name)) ? undefined : Number(name) - 1
}

/** Any backdrop but the present one, where there is a choice. */
function otherIndex({ currentCostume, sprite }: DrawableTarget): number {
  const count = sprite.costumes.length
  return count < 2 ? currentCostume : currentCostume + 1 + Math.floor(Math.random() * (count - 1))
}

/** Switches the stage's backdrop and starts the scripts that wait for it, also when the backdrop stays. */
function switchBackdrop(runtime: Runtime, wanted: unknown): Thread[] {
  const stage = runtime.getTargetForStage()
  const index = stage && costumeIndex(stage, wanted, 'backdrop')
  if (!stage || index === undefined) return []
  stage.setCostume(index)
  const name = stage.getCurrentCostume()?.name
  return runtime.startHats('event_whenbackdropswitchesto', { BACKDROP: name }) ?? []
}

const effectLimits: Record<string, [lowest: number, highest: number]> = {
  ghost: [0, 100],
  brightness: [-100, 100],
}

function setEffect(target: DrawableTarget, name: string, value: number): void {
  const [lowest, highest] = effectLimits[name] ?? [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY]
  target.setEffect(name, Math.max(lowest, Math.min(highest, value)))
}

const effectName = (effect: unknown) => toText(effect).toLowerCase()

function numberOrName(option: unknown, target: DrawableTarget | undefined): number | string {
  if (!target) return ''
  return option === 'name' ? (target.getCurrentCostume()?.name ?? '') : target.currentCostume + 1
}

export class LooksBlocks implements BlockPackage {
  readonly #boxes: TextBoxes

  constructor(readonly runtime: Runtime) {
    this.#boxes = new TextBoxes(runtime)
  }

  getPrimitives() {
    return {
      looks_say: this.#say('say'),
      looks_think: this.#say('think'),
      looks_sayforsecs: this.#forSeconds((args, { target }) => this.#bubble('say', args, target)),
      looks_thinkforsecs: this.#forSeconds((args, { target }) => this.#bubble('think', args, target)),
      looks_subtitle: ({ MESSAGE }) => {
        this.#boxes.showSubtitle(shownText(MESSAGE))
      },
      looks_subtitleforsecs: this.#forSeconds(({ MESSAGE }) => this.#boxes.showSubtitle(shownText(MESSAGE))),
      looks_subtitle2hide: () => this.#boxes.removeSubtitle(),
      looks_show: (_, { target }) => target.setVisible(true),
      looks_hide: (_, { target }) => target.setVisible(false),
      looks_switchcostumeto({ COSTUME }, { target }) {
        const index = costumeIndex(target, COSTUME, 'costume')
        if (index !== undefined) target.setCostume(index)
      },
      looks_nextcostume: compiled(code => code.add('g.setCostume(g.currentCostume + 1);')),
      looks_switchbackdropto({ BACKDROP }, { runtime }) {
        switchBackdrop(runtime, BACKDROP)
      },
      looks_switchbackdroptoandwait({ BACKDROP }, util) {
        util.memory.started ??= switchBackdrop(util.runtime, BACKDROP)
        waitForScripts(util.memory.started, util)
      },
      looks_nextbackdrop(_, { runtime }) {
        switchBackdrop(runtime, 'next backdrop')
      },
      looks_changeeffectby({ EFFECT, CHANGE }, { target }) {
        const name = effectName(EFFECT)
        const effects = target.effects as unknown as Record<string, number>
        if (Object.hasOwn(effects, name)) setEffect(target, name, effects[name]! + toNumber(CHANGE))
      },
      looks_seteffectto({ EFFECT, VALUE }, { target }) {
        setEffect(target, effectName(EFFECT), toNumber(VALUE))
      },
      looks_cleargraphiceffects: (_, { target }) => target.clearEffects(),
      looks_changesizeby({ CHANGE }, { target }) {
        target.changeWHBy('SIZE', toNumber(CHANGE))
      },
      looks_setsizeto({ SIZE }, { target }) {
        target.setWHTo('SIZE', toNumber(SIZE))
      },
      looks_changewhby({ WIDTHHEIGHT, CHANGE }, { target }) {
        target.changeWHBy(toText(WIDTHHEIGHT), toNumber(CHANGE))
      },
      looks_setwhto({ WIDTHHEIGHT, SIZE }, { target }) {
        target.setWHTo(toText(WIDTHHEIGHT), toNumber(SIZE))
      },
      looks_gotofrontback({ FRONT_BACK }, { target }) {
        if (FRONT_BACK === 'back') target.goToBack()
        else target.goToFront()
      },
      looks_goforwardbackwardlayers({ FORWARD_BACKWARD, NUM }, { target }) {
        const count = Math.round(toNumber(NUM))
        if (FORWARD_BACKWARD === 'backward') target.goBackwardLayers(count)
        else target.goForwardLayers(count)
      },
      looks_size: (_, { target }) => Math.round(target.size),
      looks_costumenumbername: ({ NUMBER_NAME }, { target }) => numberOrName(NUMBER_NAME, target),
      looks_backdropnumbername: ({ NUMBER_NAME }, { runtime }) =>
        numberOrName(NUMBER_NAME, runtime.getTargetForStage()),
    } satisfies Operations
  }

  getMonitored() {
    return monitoredBlocks('looks')
  }

  releaseTarget(target: DrawableTarget): void {
    this.#boxes.removeBubble(target)
    if (target.isStage) this.#boxes.removeSubtitle()
  }

  #bubble(type: 'say' | 'think', { MESSAGE }: Message, target: DrawableTarget): object | undefined {
    return this.#boxes.say(target, type, shownText(MESSAGE))
  }

  #say(type: 'say' | 'think') {
    return (args: Message, { target }: BlockUtility) => {
      this.#bubble(type, args, target)
    }
  }

  /** Shows a box until the time is up or the script ends, unless a newer one stands there by then. */
  #forSeconds(show: (args: TimedMessage, util: BlockUtility) => object | undefined) {
    return (args: TimedMessage, util: BlockUtility) => {
      const { memory } = util
      const now = performance.now()
      if (memory.end === undefined) {
        memory.end = now + 1000 * Math.max(0, toNumber(args.SECS))
        const showing = show(args, util)
        memory.release = () => this.#boxes.remove(showing)
      } else if (now >= memory.end) {
        memory.release!()
        return
      }
      util.again()
    }
  }
}
