import type { Runtime } from '../runtime'

export interface MouseSample {
  /** Page pixels from the stage canvas's upper left corner. A mirrored IDE tells those of its own canvas. */
  x?: number
  y?: number
  canvasWidth: number
  canvasHeight: number
  /** Only on press and release. */
  isDown?: boolean
  /** The press became a drag of a sprite. */
  wasDragged?: boolean
}

export class Mouse {
  _isDown = false
  _clientX: number | undefined
  _clientY: number | undefined
  _scratchX = 0
  _scratchY = 0

  constructor(readonly runtime: Runtime) {}

  postData({ x, y, canvasWidth, canvasHeight, isDown, wasDragged }: MouseSample): void {
    const { STAGE_WIDTH: width, STAGE_HEIGHT: height, renderer } = this.runtime
    const across = (renderer?.canvas?.clientWidth || canvasWidth) / canvasWidth
    const down = (renderer?.canvas?.clientHeight || canvasHeight) / canvasHeight
    if (x) {
      this._clientX = x * across
      this._scratchX = onStage(width * (x / canvasWidth - 0.5), width)
    }
    if (y) {
      this._clientY = y * down
      this._scratchY = onStage(-height * (y / canvasHeight - 0.5), height)
    }
    if (isDown === undefined) return
    const wasDown = this._isDown
    this._isDown = isDown
    if (wasDown === isDown || wasDragged || !x || !y) return
    if (x > 0 && x < canvasWidth && y > 0 && y < canvasHeight)
      this.#startClickScripts(x * across, y * down, isDown)
  }

  /** A sprite that may be dragged hears the release, any other target the press. */
  #startClickScripts(x: number, y: number, isDown: boolean): void {
    const { runtime } = this
    const picked = runtime.renderer?.pick(x, y)
    const target =
      (typeof picked === 'number' ? runtime.getTargetByDrawableId(picked) : undefined) ??
      runtime.getTargetForStage()
    if (!target || target.draggable === isDown) return
    runtime.startHats('event_whenthisspriteclicked', undefined, target)
    runtime.startHats('event_whenstageclicked', undefined, target)
  }

  /** Undefined until the pointer has been over the stage. */
  getClientX(): number | undefined {
    return this._clientX
  }

  getClientY(): number | undefined {
    return this._clientY
  }

  getScratchX(): number {
    return this._scratchX
  }

  getScratchY(): number {
    return this._scratchY
  }

  getIsDown(): boolean {
    return this._isDown
  }
}

/** Whole stage units, kept on the stage. */
function onStage(place: number, extent: number): number {
  return Math.round(Math.max(-extent / 2, Math.min(extent / 2, place))) || 0
}
