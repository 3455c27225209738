import { Video } from '../devices/video'
import type { DrawableTarget, VideoState } from '../drawable-target'
import { commandBlock, reporterBlock } from '../engine/code'
import { clamp, toNumber } from '../engine/values'
import { directionOf } from '../packages/positions'
import type { VideoDetection } from '../project-model'
import type { Runtime } from '../runtime'
import type { Pair } from '../stage-renderer'
import {
  commandsOf,
  type Extension,
  type ExtensionInfo,
  type MenuItem,
  menuArgument,
  numberArgument,
} from './extension'
import { type GreyPicture, movementIn, type Region, toGrey } from './movement'

/** Small pictures tell as much, in a fraction of the time. */
const size: Pair = [96, 72]
/** Milliseconds between two pictures: every usual camera has a new one by then. */
const interval = 50
/** A pixel from picture to picture is the fastest that is told apart. */
const fullMotion = 1

interface Movement {
  /** From 0 to 100. */
  motion: number
  direction: number
}

const still: Movement = { motion: 0, direction: 0 }

const questions = new Set(['videoSensing_whenMotionGreaterThan', 'videoSensing_videoOn'])

/** Watches the camera's picture while the camera is on and programs run that ask for motion. */
class MotionDetection implements VideoDetection {
  #timer: ReturnType<typeof setInterval> | undefined
  #before: GreyPicture | undefined
  #after: GreyPicture | undefined
  #isAsked = false
  /** What was found in the present pictures; undefined for the whole one. */
  readonly #found = new Map<DrawableTarget | undefined, Movement>()

  constructor(
    readonly runtime: Runtime,
    readonly onPause: () => void,
  ) {}

  /** Without a camera there is nothing to watch: it is started again when the program turns the camera on. */
  startLoop(): void {
    if (this.runtime.ioDevices.video?.provider?.enabled)
      this.#timer ??= setInterval(() => this.#takePicture(), interval)
  }

  pauseLoop(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
    this.#isAsked = false
    this.#forget()
    this.onPause()
  }

  #forget(): void {
    this.#before = undefined
    this.#after = undefined
    this.#found.clear()
  }

  /** Many programs only show the camera's picture. One that asks has pictures before its first question. */
  #hasQuestions(): boolean {
    this.#isAsked ||= this.runtime.targets.some(
      ({ isOriginal, blocks }) =>
        isOriginal && Object.values(blocks._blocks).some(({ opcode }) => questions.has(opcode)),
    )
    return this.#isAsked
  }

  #takePicture(): void {
    const { video } = this.runtime.ioDevices
    if (!video?.videoReady || !this.#hasQuestions()) {
      if (this.#after) this.#forget()
      return
    }
    const frame = video.getFrame({ dimensions: size, format: Video.FORMAT_IMAGE_DATA })
    if (!frame || !('data' in frame)) return
    this.#before = this.#after
    this.#after = toGrey(frame)
    this.#found.clear()
  }

  /** @param target whose place is looked at; otherwise the whole picture */
  movement(target?: DrawableTarget): Movement {
    // The question may come from the palette.
    this.#isAsked = true
    const known = this.#found.get(target)
    if (known) return known
    const region = this.#regionOf(target)
    if (!this.#before || !this.#after || !region) return still
    const [right, down] = movementIn(this.#before, this.#after, region)
    const motion = Math.round(clamp((100 * Math.hypot(right, down)) / fullMotion, 0, 100))
    const movement = { motion, direction: motion > 0 ? Math.round(directionOf(right, -down)) : 0 }
    this.#found.set(target, movement)
    return movement
  }

  #regionOf(target?: DrawableTarget): Region | undefined {
    const [width, height] = size
    if (!target) return { left: 0, top: 0, right: width, bottom: height }
    const bounds = target.getBounds()
    if (!bounds) return undefined
    const scale = width / Video.getDimensions(this.runtime._stageMode)[0]
    return {
      left: width / 2 + bounds.left * scale,
      right: width / 2 + bounds.right * scale,
      top: height / 2 - bounds.top * scale,
      bottom: height / 2 - bounds.bottom * scale,
    }
  }
}

const states: Record<string, VideoState> = { off: 'off', on: 'on', 'on-flipped': 'on-flipped' }

const block = commandsOf('videoSensing')

const options = (...values: string[]): MenuItem[] =>
  values.map(value => ({ text: { id: `videoSensing.${value}`, default: value }, value }))

/** Programs see how something moves in front of the camera. */
export class VideoSensingExtension implements Extension {
  readonly #detection: MotionDetection
  /** The program has said whether the camera is on, or has it on by asking for motion. */
  #isDecided = false

  constructor(readonly runtime: Runtime) {
    this.#detection = new MotionDetection(runtime, () => {
      this.#isDecided = false
    })
    runtime.setExtensionVideo(this.#detection)
    if (runtime._steppingInterval !== undefined) this.#detection.startLoop()
  }

  readonly #turn = ({ runtime }: DrawableTarget, wanted: unknown): void => {
    const state = states[String(wanted)]
    const stage = runtime.getTargetForStage()
    const { video } = runtime.ioDevices
    if (!state || !stage || !video) return
    this.#isDecided = true
    stage.videoState = state
    // As in a mirror, unless it is flipped.
    video.mirror = state === 'on'
    video.setPreviewGhost(stage.videoTransparency)
    if (state === 'off') video.disableVideo()
    else video.enableVideo().catch(error => console.warn('No camera:', error))
    this.#detection.startLoop()
  }

  /** The first question of a run turns the camera on. */
  #movement(target: DrawableTarget, subject: unknown): Movement {
    if (!this.#isDecided) this.#turn(target, 'on')
    return this.#detection.movement(subject === 'Stage' || target.isStage ? undefined : target)
  }

  getInfo(): ExtensionInfo {
    return {
      id: 'videoSensing',
      name: { id: 'videoSensing.categoryName', default: 'Video Sensing' },
      blocks: [
        {
          ...block(
            'whenMotionGreaterThan',
            'when video motion > [REFERENCE]',
            ({ REFERENCE }, { target }) => this.#movement(target, 'this sprite').motion > toNumber(REFERENCE),
            { REFERENCE: numberArgument(10) },
          ),
          blockType: 'HAT',
        },
        {
          ...block(
            'videoOn',
            'video [ATTRIBUTE] on [SUBJECT]',
            reporterBlock(
              (target, attribute, subject) => {
                const { motion, direction } = this.#movement(target, subject)
                return attribute === 'direction' ? direction : motion
              },
              'ATTRIBUTE',
              'SUBJECT',
            ),
            {
              ATTRIBUTE: menuArgument('ATTRIBUTE', 'motion'),
              SUBJECT: menuArgument('SUBJECT', 'this sprite'),
            },
          ),
          blockType: 'REPORTER',
        },
        '---',
        block('videoToggle', 'turn video [VIDEO_STATE]', commandBlock(this.#turn, 'VIDEO_STATE'), {
          VIDEO_STATE: menuArgument('VIDEO_STATE', 'on'),
        }),
        block(
          'setVideoTransparency',
          'set video transparency to [TRANSPARENCY]',
          commandBlock(({ runtime }, transparency) => {
            const stage = runtime.getTargetForStage()
            if (!stage) return
            stage.videoTransparency = clamp(toNumber(transparency), 0, 100)
            runtime.ioDevices.video?.setPreviewGhost(stage.videoTransparency)
          }, 'TRANSPARENCY'),
          { TRANSPARENCY: numberArgument(50) },
        ),
      ],
      menus: {
        ATTRIBUTE: options('motion', 'direction'),
        SUBJECT: options('this sprite', 'Stage'),
        VIDEO_STATE: options('off', 'on', 'on-flipped'),
      },
    }
  }
}
