/*
 * Answers the blocks with which a program looks around: touching, distances, keys and mouse, time,
 * other sprites' properties, and replies of the student. Most operations read the target or an
 * input device at the moment of the call and keep nothing. Typed and spoken replies are the
 * exception: `Questions` holds the script until its reply is there, and the last reply of either
 * kind stays in a field shared by all scripts until the project starts again. Devices may be
 * absent, and then a neutral value such as 0 or false is returned.
 */
import { type BlockPackage, monitoredBlocks, type Operations } from '../block-package'
import { type DrawableTarget, wrapDirection } from '../drawable-target'
import { toText } from '../engine/values'
import type { Runtime } from '../runtime'
import type { Pair } from '../stage-renderer'
import { colourOf } from './colour-value'
import { directionOf, placeOf } from './positions'
import { Questions } from './questions'

/** Distance to somebody who is not there. */
const farAway = 10_000

/** The way from the target's centre to the pointer's or a sprite's. */
function wayTo({ x, y, runtime }: DrawableTarget, option: unknown): Pair | undefined {
  // Undefined when there is no such place, which each caller turns into its own fallback. From a
  // sprite at (10, 20) to a pointer at (40, 60) the way is [30, 40], and so the distance 50.
  const place = placeOf(option, runtime)
  return place && [place[0] - x, place[1] - y]
}

type Property = (target: DrawableTarget) => unknown

/**
 * Costumes are counted from 0 in the target but from 1 for programs: `currentCostume` 0 reads as
 * 1.
 */
const commonProperties: Record<string, Property> = {
  'costume #': target => target.currentCostume + 1,
  'costume name': target => target.getCurrentCostume()?.name,
  volume: target => target.volume,
}
const spriteProperties: Record<string, Property> = {
  ...commonProperties,
  'x position': target => target.x,
  'y position': target => target.y,
  direction: target => target.direction,
  size: target => Math.round(target.size),
}
/**
 * Position, direction and size are not listed for the stage, so asking it for "x position" looks
 * for a variable of that name.
 */
const stageProperties: Record<string, Property> = {
  ...commonProperties,
  'backdrop #': commonProperties['costume #']!,
  'backdrop name': commonProperties['costume name']!,
  // As the oldest projects name it.
  'background #': commonProperties['costume #']!,
}

/** A property of the stage or a sprite, or else its variable of that name. */
function propertyOf(runtime: Runtime, object: unknown, property: unknown): unknown {
  const name = toText(object)
  const target = name === '_stage_' ? runtime.getTargetForStage() : runtime.getSpriteTargetByName(name)
  if (!target) return 0
  const wanted = toText(property)
  const properties = target.isStage ? stageProperties : spriteProperties
  // A built-in property wins over a variable with the same name. `hasOwn` keeps names that every
  // object inherits, such as "constructor", from being taken for properties, so variables may be
  // called that.
  const value = Object.hasOwn(properties, wanted)
    ? properties[wanted]!(target)
    : target.lookupVariableByNameAndType(wanted, '', true)?.value
  return value ?? 0
}

/**
 * `getMonth` counts from 0 and `getDay` gives 0 for Sunday, hence the added 1: January is 1 and
 * Saturday is 7.
 */
const timeParts: Record<string, (now: Date) => number> = {
  YEAR: now => now.getFullYear(),
  MONTH: now => now.getMonth() + 1,
  DATE: now => now.getDate(),
  DAYOFWEEK: now => now.getDay() + 1,
  HOUR: now => now.getHours(),
  MINUTE: now => now.getMinutes(),
  SECOND: now => now.getSeconds(),
}

/** Days since the year 2000 began here, whatever became of summer time. */
function daysSince2000(): number {
  const now = new Date()
  // `getTimezoneOffset` is negative east of Greenwich: -480 at UTC+8, so 480 minutes ahead. Adding
  // them puts the local clock on the UTC scale, where each day has 24 hours. Noon on 2 January
  // 2000 gives 1.5 in every time zone.
  const minutesAhead = -now.getTimezoneOffset()
  return (now.getTime() + minutesAhead * 60_000 - Date.UTC(2000, 0, 1)) / 86_400_000
}

export class SensingBlocks implements BlockPackage {
  readonly #questions: Questions
  #answer = ''
  #spokenText = ''

  constructor(runtime: Runtime) {
    this.#questions = new Questions(runtime)
    // One program's replies must not show up in the next run.
    runtime.on('PROJECT_START', () => {
      this.#answer = ''
      this.#spokenText = ''
    })
  }

  getPrimitives() {
    return {
      sensing_spritevisible: (_, { target }) => target.visible,
      sensing_touchingobject: ({ TOUCHINGOBJECTMENU }, { target }) =>
        target.isTouchingObject(toText(TOUCHINGOBJECTMENU)),
      sensing_touchingcolor: ({ COLOR }, { target }) => target.isTouchingColor(colourOf(COLOR)),
      sensing_coloristouchingcolor: ({ COLOR, COLOR2 }, { target }) =>
        target.colorIsTouchingColor(colourOf(COLOR2), colourOf(COLOR)),
      sensing_distanceto({ DISTANCETOMENU }, { target }) {
        const way = wayTo(target, DISTANCETOMENU)
        return way ? Math.hypot(...way) : farAway
      },
      // Without a place to point to, the target's own direction is the answer, so turning to it
      // changes nothing.
      sensing_directionto({ DIRECTIONTOMENU }, { target }) {
        const way = wayTo(target, DIRECTIONTOMENU)
        return way ? wrapDirection(directionOf(...way)) : target.direction
      },
      // Runs again in each step while the question is open. `ask` gives undefined until then, and
      // `??` keeps the earlier answer readable for other scripts meanwhile.
      sensing_askandwait: ({ QUESTION }, util) => {
        this.#answer = this.#questions.ask('typed', toText(QUESTION), util) ?? this.#answer
      },
      sensing_answer: () => this.#answer,
      sensing_speech2text: (_, util) => {
        this.#spokenText = this.#questions.ask('spoken', '', util) ?? this.#spokenText
      },
      sensing_text: () => this.#spokenText,
      sensing_keypressed: ({ KEY_OPTION }, { runtime }) =>
        runtime.ioDevices.keyboard?.getKeyIsDown(KEY_OPTION) ?? false,
      sensing_mousedown: (_, { runtime }) => runtime.ioDevices.mouse?.getIsDown() ?? false,
      sensing_mousex: (_, { runtime }) => runtime.ioDevices.mouse?.getScratchX() ?? 0,
      sensing_mousey: (_, { runtime }) => runtime.ioDevices.mouse?.getScratchY() ?? 0,
      // Any value but "draggable" turns dragging off.
      sensing_setdragmode({ DRAG_MODE }, { target }) {
        target.setDraggable(DRAG_MODE === 'draggable')
      },
      sensing_loudness: (_, { runtime }) => runtime.getLoudness(),
      sensing_timer: (_, { runtime }) => runtime.ioDevices.clock?.projectTimer() ?? 0,
      sensing_resettimer(_, { runtime }) {
        runtime.ioDevices.clock?.resetProjectTimer()
      },
      sensing_of: ({ PROPERTY, OBJECT }, { runtime }) => propertyOf(runtime, OBJECT, PROPERTY),
      // The menu's value may be in either case: "year" finds `YEAR`. An unknown part gives 0.
      sensing_current: ({ CURRENTMENU }) => timeParts[toText(CURRENTMENU).toUpperCase()]?.(new Date()) ?? 0,
      sensing_dayssince2000: daysSince2000,
      sensing_username: (_, { runtime }) => runtime.ioDevices.userData?.getUsername() ?? '',
    } satisfies Operations
  }

  getMonitored() {
    return monitoredBlocks('sensing')
  }
}
