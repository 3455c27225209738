import { destroyTrack, openAny } from '#common/media-access'
import type { Frame, FrameRequest, VideoProvider } from '#ide/vm/devices/video'

interface KeptFrame {
  frame: Frame
  /** Drawn over by the next frame: a new canvas for each would take most of the time. */
  context: CanvasRenderingContext2D
  time: number
}

/** The pictures of the student's camera. */
export class CameraProvider implements VideoProvider {
  #stream?: MediaStream
  #video?: HTMLVideoElement
  #opening?: Promise<void>
  readonly #frames = new Map<string, KeptFrame>()

  /** @param size the wished one; the browser cuts and scales the camera's picture to it */
  constructor(readonly size: readonly [width: number, height: number] = [640, 480]) {}

  get enabled(): boolean {
    return this.#opening !== undefined
  }

  /** Plays the camera's picture while the camera is on. */
  get video(): HTMLVideoElement | undefined {
    return this.#video
  }

  get videoReady(): boolean {
    return this.#video !== undefined && this.#video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA
  }

  /** Resolves when the camera is on; a refusal leaves it off. */
  enableVideo(): Promise<void> {
    if (this.#opening) return this.#opening
    const opening: Promise<void> = this.#open(() => this.#opening === opening).catch(error => {
      if (this.#opening === opening) this.disableVideo()
      throw error
    })
    this.#opening = opening
    return opening
  }

  async #open(isWanted: () => boolean): Promise<void> {
    const [width, height] = this.size
    const stream = await openAny('video', { width: { ideal: width }, height: { ideal: height } })
    // The student may have agreed only after the program had ended.
    if (!isWanted()) return destroyTrack(stream)
    this.#stream = stream
    const video = document.createElement('video')
    video.muted = true
    video.playsInline = true
    video.srcObject = stream
    this.#video = video
    await video.play()
  }

  /** Frees the camera. */
  disableVideo(): void {
    destroyTrack(this.#stream)
    this.#stream = undefined
    this.#video = undefined
    this.#opening = undefined
    this.#frames.clear()
  }

  /** Null while there is no picture. */
  getFrame({ dimensions, mirror = false, format, cacheTimeout = 16 }: FrameRequest): Frame | null {
    if (!this.#video || !this.videoReady) return null
    const name = `${dimensions} ${mirror} ${format}`
    const cached = this.#frames.get(name)
    const now = performance.now()
    if (cached && now - cached.time < cacheTimeout) return cached.frame
    const context = cached?.context ?? makeCanvas(dimensions)
    drawFilling(this.#video, context, mirror)
    const { canvas } = context
    const frame = format === 'canvas' ? canvas : context.getImageData(0, 0, canvas.width, canvas.height)
    this.#frames.set(name, { frame, context, time: now })
    return frame
  }
}

function makeCanvas([width, height]: FrameRequest['dimensions']): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas.getContext('2d', { willReadFrequently: true })!
}

/** Draws the middle of the picture, as large as it fills the canvas. */
function drawFilling(video: HTMLVideoElement, context: CanvasRenderingContext2D, mirror: boolean): void {
  const { width, height } = context.canvas
  const scale = Math.max(width / video.videoWidth, height / video.videoHeight)
  context.setTransform(mirror ? -scale : scale, 0, 0, scale, width / 2, height / 2)
  context.drawImage(video, -video.videoWidth / 2, -video.videoHeight / 2)
}
