import { Emitter } from '#common/emitter'
import { type Matrix, orthographic } from './matrix'
import { Programs, positionAttribute, texCoordAttribute } from './programs'
import { Rectangle } from './rectangle'
import type { Point, SkinHost } from './skin'
import { deleteFramebuffer, type Framebuffer, makeFramebuffer } from './textures'

/** Two triangles over the unit square: x, y, and the texture point, which is turned by half a turn. */
const quad = [
  [-0.5, -0.5, 1, 0],
  [0.5, -0.5, 0, 0],
  [-0.5, 0.5, 1, 1],
  [-0.5, 0.5, 1, 1],
  [0.5, -0.5, 0, 0],
  [0.5, 0.5, 0, 1],
].flat()

export type Color = readonly [red: number, green: number, blue: number, alpha: number]

/**
 * The canvas with its WebGL state: stage size, programs, the buffer for off-screen queries, and the draw
 * region, which is the set-up (a program, or one of the pen's) that a run of drawing shares.
 */
export abstract class Surface
  extends Emitter<{ NativeSizeChanged: [{ newSize: Point }] }>
  implements SkinHost
{
  readonly gl: WebGLRenderingContext
  readonly largestTexture: number
  readonly programs: Programs
  stageEdges = new Rectangle(0, 0, 0, 0)
  protected projection: Matrix = orthographic(-1, 1, -1, 1)
  #nativeSize: Point = [0, 0]
  /** In pixels of the screen. The canvas takes it over with the next frame. */
  size: Point = [0, 0]
  #queryBuffer?: Framebuffer
  #target: { buffer?: Framebuffer; width: number; height: number } = { width: 0, height: 0 }
  readonly #quad: WebGLBuffer
  #region?: object
  #exitRegion?: () => void

  static _getContext(canvas: HTMLCanvasElement): WebGLRenderingContext | null {
    return canvas.getContext('webgl', {
      alpha: false,
      stencil: true,
      preserveDrawingBuffer: navigator.userAgent.includes('iPad'),
    })
  }

  static isSupported(canvas: HTMLCanvasElement): boolean {
    try {
      return Boolean(Surface._getContext(canvas))
    } catch {
      return false
    }
  }

  constructor(canvas: HTMLCanvasElement) {
    super()
    const gl = Surface._getContext(canvas)
    if (!gl) throw new Error('This page has no WebGL')
    this.gl = gl
    this.largestTexture = gl.getParameter(gl.MAX_TEXTURE_SIZE) ?? 2048
    this.programs = new Programs(gl)
    // Every stage needs it soon.
    this.programs.get('default')
    this.#quad = this.createGeometry(quad)
    gl.enableVertexAttribArray(positionAttribute)
    gl.enableVertexAttribArray(texCoordAttribute)
    gl.enable(gl.BLEND)
    this.setNormalBlending()
  }

  get canvas(): HTMLCanvasElement {
    return this.gl.canvas as HTMLCanvasElement
  }

  // Size

  /** Gives the canvas the pixels for a size on the page, with the next frame: it loses its picture then. */
  resize(width: number, height: number): void {
    const ratio = window.devicePixelRatio || 1
    this.size = [Math.round(width * ratio), Math.round(height * ratio)]
  }

  /** Each change of its size makes the canvas wait for all that was drawn. */
  fitCanvas(): void {
    const { canvas } = this
    const [width, height] = this.size
    if (canvas.width !== width) canvas.width = width
    if (canvas.height !== height) canvas.height = height
  }

  setStageSize(xLeft: number, xRight: number, yBottom: number, yTop: number): void {
    this.stageEdges = new Rectangle(xLeft, xRight, yBottom, yTop)
    this.projection = orthographic(xLeft, xRight, yBottom, yTop)
    this._setNativeSize(Math.abs(xRight - xLeft), Math.abs(yTop - yBottom))
  }

  _setNativeSize(width: number, height: number): void {
    this.#nativeSize = [width, height]
    this.emit('NativeSizeChanged', { newSize: this.#nativeSize })
  }

  getNativeSize(): Point {
    return [...this.#nativeSize]
  }

  /** Pixels of the canvas in a stage unit. */
  get canvasScale(): Point {
    return [this.size[0] / this.#nativeSize[0], this.size[1] / this.#nativeSize[1]]
  }

  abstract requestDraw(): void

  // Where drawing goes, and with which set-up

  /** Draws into the canvas, or into the given corner of a framebuffer, from now on. */
  drawInto(buffer?: Framebuffer, width = this.canvas.width, height = this.canvas.height): void {
    this.leaveDrawRegion()
    this.#target = { buffer, width, height }
    this.bindTarget()
  }

  /** For whoever had to bind a framebuffer of its own in between. */
  bindTarget(): void {
    const { buffer, width, height } = this.#target
    this.gl.bindFramebuffer(this.gl.FRAMEBUFFER, buffer?.handle ?? null)
    this.gl.viewport(0, 0, width, height)
  }

  /** Makes this the set-up of what is drawn next; does nothing while it already is. */
  enterDrawRegion(region: object, enter: () => void, exit?: () => void): void {
    if (region === this.#region) return
    this.leaveDrawRegion()
    this.#region = region
    enter()
    this.#exitRegion = exit
  }

  leaveDrawRegion(): void {
    const exit = this.#exitRegion
    this.#exitRegion = undefined
    this.#region = undefined
    exit?.()
  }

  /** Premultiplied colours drawn over what is there, whose alpha stays. */
  setNormalBlending(): void {
    const { gl } = this
    gl.blendFuncSeparate(gl.ONE, gl.ONE_MINUS_SRC_ALPHA, gl.ZERO, gl.ONE)
  }

  /** Vertices of four numbers: x, y and the texture point. */
  createGeometry(vertices: readonly number[]): WebGLBuffer {
    const { gl } = this
    const buffer = gl.createBuffer()
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    gl.bufferData(gl.ARRAY_BUFFER, new Float32Array(vertices), gl.STATIC_DRAW)
    return buffer
  }

  bindGeometry(buffer = this.#quad): void {
    const { gl } = this
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    gl.vertexAttribPointer(positionAttribute, 2, gl.FLOAT, false, 16, 0)
    gl.vertexAttribPointer(texCoordAttribute, 2, gl.FLOAT, false, 16, 8)
  }

  // Off-screen queries

  protected resizeQueryBuffer(width: number, height: number): void {
    if (this.#queryBuffer) deleteFramebuffer(this.gl, this.#queryBuffer)
    this.#queryBuffer = makeFramebuffer(this.gl, width, height, true)
    this.drawInto()
  }

  get queryBuffer(): Framebuffer {
    return this.#queryBuffer!
  }

  /**
   * Begins an off-screen picture of a part of the stage, by default in the query buffer, and gives the
   * projection for it: its first row is the part's top.
   */
  enterQuery({ left, right, bottom, top }: Rectangle, clear: Color, buffer = this.queryBuffer): Matrix {
    const { gl } = this
    this.drawInto(buffer, right - left, top - bottom)
    gl.clearColor(...clear)
    gl.clear(gl.COLOR_BUFFER_BIT | gl.STENCIL_BUFFER_BIT)
    return orthographic(left, right, top, bottom)
  }
}
