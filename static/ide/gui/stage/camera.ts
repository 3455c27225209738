export interface FrameRequest {
  /** In pixels; the picture is cut where its proportions differ. */
  dimensions: readonly [width: number, height: number]
  /** As the student knows it from a mirror. */
  mirror?: boolean
  format: 'image-data' | 'canvas'
  /** For so many milliseconds the same request gets the same frame. */
  cacheTimeout?: number
}

type Frame = ImageData | HTMLCanvasElement

/** The pictures of the student's camera. */
export class CameraProvider {
  #stream?: MediaStream
  #video?: HTMLVideoElement
  #opening?: Promise<void>
  readonly #frames = new Map<string, { frame: Frame; time: number }>()

  get enabled(): boolean {
    return this.#opening !== undefined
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
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: false,
      video: { width: { ideal: 640 }, height: { ideal: 480 } },
    })
    // The student may have agreed only after the program had ended.
    if (!isWanted()) return release(stream)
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
    if (this.#stream) release(this.#stream)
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
    const canvas = drawFilling(this.#video, dimensions, mirror)
    const frame =
      format === 'canvas' ? canvas : canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    this.#frames.set(name, { frame, time: now })
    return frame
  }
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** The middle of the picture, as large as it fills the size. */
function drawFilling(
  video: HTMLVideoElement,
  [width, height]: readonly [number, number],
  mirror: boolean,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const scale = Math.max(width / video.videoWidth, height / video.videoHeight)
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.translate(width / 2, height / 2)
  context.scale(mirror ? -scale : scale, scale)
  context.drawImage(video, -video.videoWidth / 2, -video.videoHeight / 2)
  return canvas
}
