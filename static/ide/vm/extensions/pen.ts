/*
 * Gives each target a pen and draws with it on one skin that all of them share. A target's pen is
 * a record in its custom state; the blocks that change colour, size or position of the pen replace
 * that record and never touch what is already drawn. Pen down also makes the target's moves call a
 * listener, which reads the record at that moment and draws a line from the old place to the new
 * one. Clones receive the record of their original and listen for themselves. Whatever is drawn or
 * erased goes through one method, which makes the skin when it is first needed.
 */
import { DrawableTarget } from '../drawable-target'
import { commandBlock } from '../engine/code'
import { clamp, toNumber } from '../engine/values'
import { PEN_LAYER } from '../layer-groups'
import { colourOf } from '../packages/colour-value'
import type { Runtime } from '../runtime'
import type { PenAttributes, StageRenderer } from '../stage-renderer'
import { ArgumentType } from '../variable'
import {
  type BlockInfo,
  commandsOf,
  type Extension,
  type ExtensionInfo,
  menuArgument,
  numberArgument,
} from './extension'
import {
  blue,
  type ColourPart,
  colourParts,
  fromRgb,
  type PenColour,
  shadeOf,
  toRgba,
  withPart,
  withShade,
} from './pen-colour'

/** What a target's pen is like. Never changed in place: a stop brings the record back that was there before. */
interface Pen {
  /**
   * Says whether moves draw, but the listener has to be registered as well: a record that is down
   * draws no lines without it.
   */
  readonly isDown: boolean
  readonly colour: PenColour
  /**
   * From 1 to 1200, as setSize holds it there.
   */
  readonly size: number
  /**
   * Worked out from colour and size once, so that a move need not convert the colour again. Make
   * records with penOf, or these fall out of step.
   */
  readonly attributes: PenAttributes
}

const penOf = (isDown: boolean, colour: PenColour, size: number): Pen => ({
  isDown,
  colour,
  size,
  attributes: { color4f: toRgba(colour), diameter: size },
})

/**
 * Shared by the targets that have no record yet, which works because records are replaced and not
 * changed.
 */
const newPen = penOf(false, blue, 1)
const key = 'pen'

/**
 * Reading stores nothing: a target gets a record of its own with its first change.
 */
const present = (target: DrawableTarget) => (target._customState[key] as Pen | undefined) ?? newPen

/**
 * The change is given the present colour, and whether the pen is down and its size stay as they
 * are. The listener needs no renewal, as it looks the record up at each move.
 */
function setColour(target: DrawableTarget, change: (colour: PenColour) => PenColour): void {
  const { isDown, colour, size } = present(target)
  target._customState[key] = penOf(isDown, change(colour), size)
}

function setSize(target: DrawableTarget, change: (size: number) => number): void {
  const { isDown, colour, size } = present(target)
  // The limit applies to the result and not to the change: 1 changed by 5000 becomes 1200, and
  // changing that by -100 gives 1100.
  target._customState[key] = penOf(isDown, colour, clamp(change(size), 1, 1200))
}

/**
 * An unknown name gives undefined, and the blocks that use it then leave the pen alone.
 */
const partOf = (name: unknown): ColourPart | undefined => colourParts.find(part => part === name)

const command = commandsOf('pen')

/** Sprites draw lines where they go, and leave prints of themselves. */
export class PenExtension implements Extension {
  /**
   * The skin's number belongs to the renderer that made it, so the two are kept together.
   */
  #layer: { renderer: StageRenderer; skinId: number } | undefined

  constructor(readonly runtime: Runtime) {
    runtime.on('targetWasCreated', (target, original) => {
      const pen = original?._customState[key]
      // Sprites that are no clones start with a new pen, and a clone whose original has no record
      // needs none either.
      if (target.isOriginal || !pen) return
      // Both may hold the same record: the next change to either replaces its own and leaves the
      // other's alone.
      target._customState[key] = pen
      // The copied record alone would draw nothing, so a clone made while the pen is down listens
      // from the start.
      if (present(target).isDown) this.#follow(target)
    })
  }

  /** Made for the first drawing, and kept from project to project. */
  #draw(work: (renderer: StageRenderer, skinId: number) => void): void {
    const { renderer } = this.runtime
    // Without a renderer nothing is drawn, though the blocks still change the pen's record.
    if (!renderer) return
    // Another renderer does not know the old skin, so a new one is made for it.
    if (this.#layer?.renderer !== renderer) {
      const skinId = renderer.createPenSkin()
      this.#layer = { renderer, skinId }
      const drawable = renderer.createDrawable(PEN_LAYER)
      // The drawable is what shows the skin on the stage, in the layer for the pen.
      if (drawable !== undefined) renderer.updateDrawableProperties(drawable, { skinId })
    }
    work(renderer, this.#layer!.skinId)
    this.runtime.requestRedraw()
  }

  /**
   * A field and not a method: on and off must be given the very same function, and it needs this
   * when the target calls it. The target is already at its new place by then, so the old one comes
   * as arguments.
   */
  readonly #drawLine = (target: DrawableTarget, oldX: number, oldY: number, isForced: boolean): void => {
    const { isDown, attributes } = present(target)
    // Whoever drags a sprite by hand draws nothing.
    if (!isDown || isForced) return
    this.#draw((renderer, layer) => renderer.penLine(layer, attributes, oldX, oldY, target.x, target.y))
  }

  /** The end of each run forgets who listens. */
  #follow(target: DrawableTarget): void {
    // Taken off first, so that pen down twice in a row does not draw each line twice.
    target.off(DrawableTarget.EVENT_TARGET_MOVED, this.#drawLine)
    target.on(DrawableTarget.EVENT_TARGET_MOVED, this.#drawLine)
  }

  readonly #penDown = (target: DrawableTarget): void => {
    if (target.isStage) return
    // The attributes do not depend on whether the pen is down, so those of the old record still
    // hold after it is replaced below.
    const { colour, size, isDown, attributes } = present(target)
    if (!isDown) target._customState[key] = penOf(true, colour, size)
    // Done even if the record says that the pen is down already, as its listener may be gone since
    // the last run.
    this.#follow(target)
    // A point is drawn each time, so a sprite that puts its pen down and stays where it is leaves
    // a dot.
    this.#draw((renderer, layer) => renderer.penPoint(layer, attributes, target.x, target.y))
  }

  readonly #penUp = (target: DrawableTarget): void => {
    const { colour, size, isDown } = present(target)
    if (isDown) target._customState[key] = penOf(false, colour, size)
    // Colour and size stay in the record for the next pen down; only the moves are no longer
    // followed.
    target.off(DrawableTarget.EVENT_TARGET_MOVED, this.#drawLine)
  }

  readonly #stamp = ({ drawableID, isStage }: DrawableTarget): void => {
    // The print is made from the sprite's drawable, so without one there is nothing to stamp. It
    // does not matter whether the pen is down.
    if (!isStage && drawableID !== null) this.#draw((renderer, layer) => renderer.penStamp(layer, drawableID))
  }

  getInfo(): ExtensionInfo {
    const sprites = (...block: Parameters<typeof command>): BlockInfo => ({
      ...command(...block),
      onlyForSprites: true,
    })
    // Blocks of older works: they still run and change the same record as the others, but the
    // palette does not offer them.
    const old = (...block: Parameters<typeof command>): BlockInfo => ({
      ...sprites(...block),
      hideFromPalette: true,
    })
    // Two blocks use this argument. The values of its menu are the names in colourParts, the ones
    // that partOf accepts.
    const part = menuArgument('colorParam', 'color')
    return {
      id: 'pen',
      name: { id: 'pen.categoryName', default: 'Pen' },
      blocks: [
        command(
          'clear',
          'erase all',
          commandBlock(() => this.#draw((renderer, layer) => renderer.penClear(layer))),
        ),
        sprites('stamp', 'stamp', commandBlock(this.#stamp)),
        '---',
        sprites('penDown', 'pen down', commandBlock(this.#penDown)),
        sprites('penUp', 'pen up', commandBlock(this.#penUp)),
        '---',
        sprites(
          'setPenColorToColor',
          'set pen color to [COLOR]',
          commandBlock((target, colour) => setColour(target, () => fromRgb(colourOf(colour))), 'COLOR'),
          { COLOR: { type: ArgumentType.COLOR, defaultValue: '#0000ff' } },
        ),
        sprites(
          'changePenColorParamBy',
          'change pen [COLOR_PARAM] by [VALUE]',
          commandBlock(
            (target, name, change) => {
              const part = partOf(name)
              // The sum is brought into range by withPart: colour 90 changed by 20 goes round to
              // 10, while transparency 90 changed by 20 stops at 100.
              if (part) setColour(target, pen => withPart(pen, part, pen[part] + toNumber(change)))
            },
            'COLOR_PARAM',
            'VALUE',
          ),
          { COLOR_PARAM: part, VALUE: numberArgument(10) },
        ),
        sprites(
          'setPenColorParamTo',
          'set pen [COLOR_PARAM] to [VALUE]',
          commandBlock(
            (target, name, value) => {
              const part = partOf(name)
              // The same rule holds for a value that is set: colour 100 becomes 0, which is red
              // again, but saturation 100 stays 100.
              if (part) setColour(target, pen => withPart(pen, part, toNumber(value)))
            },
            'COLOR_PARAM',
            'VALUE',
          ),
          { COLOR_PARAM: part, VALUE: numberArgument(50) },
        ),
        '---',
        sprites(
          'changePenSizeBy',
          'change pen size by [SIZE]',
          commandBlock((target, change) => setSize(target, size => size + toNumber(change)), 'SIZE'),
          { SIZE: numberArgument(1) },
        ),
        sprites(
          'setPenSizeTo',
          'set pen size to [SIZE]',
          commandBlock((target, size) => setSize(target, () => toNumber(size)), 'SIZE'),
          { SIZE: numberArgument(1) },
        ),
        // Their colours are 200 all round.
        old(
          'setPenHueToNumber',
          'set pen color to [HUE]',
          commandBlock(
            (target, hue) => setColour(target, pen => withPart(pen, 'color', toNumber(hue) / 2)),
            'HUE',
          ),
          { HUE: numberArgument(1) },
        ),
        old(
          'changePenHueBy',
          'change pen color by [HUE]',
          commandBlock(
            (target, hue) => setColour(target, pen => withPart(pen, 'color', pen.color + toNumber(hue) / 2)),
            'HUE',
          ),
          { HUE: numberArgument(1) },
        ),
        old(
          'setPenShadeToNumber',
          'set pen shade to [SHADE]',
          commandBlock((target, shade) => setColour(target, pen => withShade(pen, toNumber(shade))), 'SHADE'),
          { SHADE: numberArgument(1) },
        ),
        old(
          'changePenShadeBy',
          'change pen shade by [SHADE]',
          commandBlock(
            (target, change) => setColour(target, pen => withShade(pen, shadeOf(pen) + toNumber(change))),
            'SHADE',
          ),
          { SHADE: numberArgument(1) },
        ),
      ],
      menus: {
        colorParam: colourParts.map(part => ({ text: { id: `pen.${part}`, default: part }, value: part })),
      },
    }
  }
}
