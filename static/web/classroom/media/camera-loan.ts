import { captureMicrophone, trackWithin } from '#platform/rtc/capture'

type Request = typeof navigator.mediaDevices.getUserMedia

const patience = 20_000

/**
 * The desktop library holds the camera. Meanwhile its picture answers whoever asks for the camera, in the page and in
 * the IDE's frame.
 */
export class CameraLoan {
  private windows: Window[] = []

  /** @param canvas where the library draws the picture */
  constructor(readonly canvas: () => HTMLCanvasElement | null | undefined) {}

  /** Also in a window that has it already. */
  lend(windows: Window[]): void {
    this.takeBack()
    this.windows = windows
    for (const { navigator } of windows) navigator.mediaDevices.getUserMedia = this.request
  }

  /** The browser's own function stands below ours. */
  takeBack(): void {
    for (const { navigator } of this.windows) Reflect.deleteProperty(navigator.mediaDevices, 'getUserMedia')
    this.windows = []
  }

  private readonly request: Request = async ({ audio, video } = {}) => {
    const canvas = this.canvas()
    if (video && !canvas) throw new Error('no picture of the camera')
    const wanted = typeof audio === 'object' ? audio : {}
    const voice = audio ? [await trackWithin(patience, captureMicrophone(undefined, wanted), 'timeout')] : []
    return new MediaStream([...voice, ...(video ? canvas!.captureStream().getVideoTracks() : [])])
  }
}
