import { VIDEO_LAYER } from '../layer-groups'
import type { StageMode } from '../project-model'
import type { Runtime } from '../runtime'
import type { Pair } from '../stage-renderer'

export interface FrameRequest {
  /** In pixels; the picture is cut where its proportions differ. */
  dimensions: Readonly<Pair>
  /** As the student knows it from a mirror. */
  mirror?: boolean
  format: 'image-data' | 'canvas'
  /** For so many milliseconds the same request gets the same frame. */
  cacheTimeout?: number
}

export type Frame = ImageData | HTMLCanvasElement

/** Where the camera's pictures come from. */
export interface VideoProvider {
  readonly enabled: boolean
  readonly videoReady: boolean
  /** Settles when the camera is on, or no longer wanted. */
  enableVideo(): Promise<void>
  disableVideo(): void
  /** Nothing while there is no picture. */
  getFrame(request: FrameRequest): Frame | null
}

/** The camera's picture is 4:3 and covers the stage. */
const frameSizes: Partial<Record<StageMode, Pair>> = {
  landscape_16_9: [1280, 960],
  portrait: [1333, 1000],
}

interface Preview {
  skinId: number
  drawableId: number
  timer?: ReturnType<typeof setTimeout>
}

/** The camera, as programs use it: its picture lies over the backdrop, and under the pen and the sprites. */
export class Video {
  static readonly FORMAT_IMAGE_DATA = 'image-data'
  static readonly FORMAT_CANVAS = 'canvas'

  static getDimensions(mode: StageMode): Pair {
    return frameSizes[mode] ?? [960, 720]
  }

  provider: VideoProvider | undefined
  mirror: boolean | undefined
  #preview: Preview | undefined
  #ghost = 0

  constructor(readonly runtime: Runtime) {}

  setProvider(provider: VideoProvider): void {
    this.provider = provider
  }

  get videoReady(): boolean {
    return this.provider?.videoReady ?? false
  }

  async enableVideo(): Promise<void> {
    await this.provider?.enableVideo()
    // The program may have ended while the student was asked.
    if (this.provider?.enabled) this.#show()
  }

  disableVideo(): void {
    this.#hide()
    this.provider?.disableVideo()
  }

  /** The stage gets another size, and the next picture too. */
  removeVideoLayer(): void {
    if (this.#preview) this.disableVideo()
  }

  /** A frame as large as the stage needs it, unless the request says otherwise. */
  getFrame({
    dimensions = Video.getDimensions(this.runtime._stageMode),
    mirror = this.mirror,
    format = Video.FORMAT_IMAGE_DATA,
    cacheTimeout,
  }: Partial<FrameRequest> = {}): Frame | null {
    return this.provider?.getFrame({ dimensions, mirror, format, cacheTimeout }) ?? null
  }

  /** @param ghost how transparent the picture is, in percent */
  setPreviewGhost(ghost: number): void {
    this.#ghost = ghost
    if (this.#preview) this.runtime.renderer?.updateDrawableProperties(this.#preview.drawableId, { ghost })
  }

  #show(): void {
    const { renderer } = this.runtime
    if (!renderer || this.#preview) return
    const skinId = renderer.createBitmapSkin(new ImageData(1, 1), 1)
    const drawableId = renderer.createDrawable(VIDEO_LAYER)!
    renderer.updateDrawableProperties(drawableId, { skinId, ghost: this.#ghost })
    this.#preview = { skinId, drawableId }
    this.#showFrames(this.#preview)
  }

  #showFrames(preview: Preview): void {
    preview.timer = setTimeout(() => this.#showFrames(preview), this.runtime.stepInterval)
    this.drawPreview()
    this.runtime.requestRedraw()
  }

  /** Brings the camera's present picture to the stage. */
  drawPreview(): void {
    const [width, height] = Video.getDimensions(this.runtime._stageMode)
    // Half the size looks the same from a school's camera, and takes a fraction of the time.
    const dimensions: Pair = [Math.round(width / 2), Math.round(height / 2)]
    const frame = this.getFrame({ dimensions, format: Video.FORMAT_CANVAS })
    if (frame && this.#preview)
      this.runtime.renderer?.updateBitmapSkin(this.#preview.skinId, frame, dimensions[0] / width)
  }

  #hide(): void {
    if (!this.#preview) return
    const { skinId, drawableId, timer } = this.#preview
    clearTimeout(timer)
    this.#preview = undefined
    this.runtime.renderer?.destroyDrawable(drawableId, VIDEO_LAYER)
    this.runtime.renderer?.destroySkin(skinId)
    this.runtime.requestRedraw()
  }
}
