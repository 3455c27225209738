import { CameraProvider } from '../stage/camera'

const width = 960
const height = 720
const frameInterval = 16

/** Shows the camera on a canvas, as a mirror would, and takes photos of it. */
export class CameraVideoManager {
  readonly #camera = new CameraProvider([width, height])
  readonly #context: CanvasRenderingContext2D
  #drawing?: ReturnType<typeof setInterval>

  constructor(readonly canvas: HTMLCanvasElement) {
    Object.assign(canvas, { width, height })
    this.#context = canvas.getContext('2d')!
  }

  /**
   * @param onLoaded called with the first picture
   * @param onMissing called when there is no camera, or the student refuses it
   */
  async enableVideo(onAccess: () => void, onLoaded: () => void, onMissing: () => void): Promise<void> {
    try {
      await this.#camera.enableVideo()
    } catch (error) {
      console.warn('No camera:', error)
      onMissing()
    }
    const { video } = this.#camera
    if (!video) return
    onAccess()
    this.#context.setTransform(-1, 0, 0, 1, width, 0)
    if (this.#camera.videoReady) onLoaded()
    else video.addEventListener('loadeddata', () => this.#camera.enabled && onLoaded(), { once: true })
    this.clearSnapshot()
  }

  /** Holds the picture still and answers it as the address of a PNG. */
  takeSnapshot(): string {
    clearInterval(this.#drawing)
    return this.canvas.toDataURL('image/png')
  }

  /** The picture moves again. */
  clearSnapshot(): void {
    clearInterval(this.#drawing)
    this.#drawing = setInterval(() => {
      const { video } = this.#camera
      if (video) this.#context.drawImage(video, 0, 0, width, height)
    }, frameInterval)
  }

  /** Frees the camera. */
  disableVideo(): void {
    clearInterval(this.#drawing)
    this.#camera.disableVideo()
  }
}
