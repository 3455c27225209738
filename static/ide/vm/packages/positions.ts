import { toText } from '../engine/values'
import type { Runtime } from '../runtime'
import type { Pair } from '../stage-renderer'

const degrees = 180 / Math.PI

/** Directions grow counter-clockwise from 0, which points right. Rounded, or programs would not find them equal to 90. */
export function directionOf(dx: number, dy: number): number {
  return Math.round(Math.atan2(dy, dx) * degrees * 1e10) / 1e10 + 0
}

/** A step of the given length. */
export function along(direction: number, length: number): Pair {
  return [length * Math.cos(direction / degrees), length * Math.sin(direction / degrees)]
}

/** The place that a menu names: the pointer, any place on the stage, or a sprite's. */
export function placeOf(option: unknown, runtime: Runtime): Pair | undefined {
  const name = toText(option)
  if (name === '_mouse_') {
    const { mouse } = runtime.ioDevices
    return mouse && [mouse.getScratchX(), mouse.getScratchY()]
  }
  if (name === '_random_') return [randomPlace(runtime.STAGE_WIDTH), randomPlace(runtime.STAGE_HEIGHT)]
  const sprite = runtime.getSpriteTargetByName(name)
  return sprite && [sprite.x, sprite.y]
}

function randomPlace(extent: number): number {
  return Math.round(extent * (Math.random() - 0.5))
}
