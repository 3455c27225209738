import { affine, orthographic } from './matrix'
import type { Program } from './programs'
import { Rectangle } from './rectangle'
import { alphaKind } from './shaders'
import { type Point, Skin } from './skin'
import type { Surface } from './surface'
import {
  deleteFramebuffer,
  type Framebuffer,
  makeCanvas,
  makeFramebuffer,
  readPixels,
  setNearest,
  type Texture,
  uploadPicture,
} from './textures'

export interface PenAttributes {
  /** Red, green, blue and alpha from 0 to 1; opaque blue when missing. */
  color4f?: ArrayLike<number>
  /** In stage units; 1 when missing. */
  diameter?: number
}

const far = 100_000
/** Pixels beyond a line's width that its soft edge may touch. */
const edgeWidth = 2
/**
 * A line in three strips: upper cap, body, lower cap. The shader pulls the far ends of the caps in to half
 * a line from the middle, and takes the edge from the distance between texture point and texture middle.
 */
const lineGeometry = [
  [-0.5, 1, 1, 0.5],
  [0.5, 1, 0, 0.5],
  [-0.5, far, 1, 0],
  [-0.5, far, 1, 0],
  [0.5, 1, 0, 0.5],
  [0.5, far, 0, 0],

  [-0.5, 1, 0.5, 0],
  [0.5, 1, 0.5, 1],
  [-0.5, -1, 0.5, 0],
  [-0.5, -1, 0.5, 0],
  [0.5, 1, 0.5, 1],
  [0.5, -1, 0.5, 1],

  [-0.5, -far, 1, 0],
  [0.5, -far, 0, 0],
  [-0.5, -1, 1, 0.5],
  [-0.5, -1, 1, 0.5],
  [0.5, -far, 0, 0],
  [0.5, -1, 0, 0.5],
]

/**
 * What the pen draws: lines and dots go straight into a framebuffer, whose texture the skin shows; pictures
 * collect on a canvas first. The framebuffer holds its colours over white, first row on top.
 */
export class PenLayerSkin extends Skin {
  readonly #surface: Surface
  readonly #stopListening: () => void
  #size: Point = [0, 0]
  readonly #canvas: HTMLCanvasElement
  readonly #context: CanvasRenderingContext2D
  #canvasTexture?: Texture
  #framebuffer?: Framebuffer
  readonly #lineGeometry: WebGLBuffer
  #canvasDirty = false
  /** What the silhouette has yet to take over, in pixels of the layer: a program draws and asks in every step. */
  #unread?: Rectangle
  readonly #lineRegion = {}
  readonly #copyRegion = {}

  constructor(id: number, surface: Surface) {
    super(id, surface)
    this.#surface = surface
    this.texelsPerUnit = 1
    this.#lineGeometry = surface.createGeometry(lineGeometry.flat())
    ;[this.#canvas, this.#context] = makeCanvas(1, 1)
    this.#stopListening = surface.on('NativeSizeChanged', ({ newSize }) => this.onNativeSizeChanged(newSize))
    this.onNativeSizeChanged(surface.getNativeSize())
  }

  get size(): Point {
    return [...this.#size]
  }

  /** Begins an empty layer of the new size. */
  onNativeSizeChanged([width, height]: Readonly<Point>): void {
    this.#size = [width, height]
    this.#canvas.width = width
    this.#canvas.height = height
    this.#surface.leaveDrawRegion()
    this.#deletePictures()
    this.#canvasTexture = uploadPicture(this.host.gl, this.#canvas)
    this.#framebuffer = makeFramebuffer(this.host.gl, width, height, false)
    this.setUniforms(this.#framebuffer.texture, alphaKind.overWhite)
    this.setRotationCenter(width / 2, height / 2)
    this.altered()
    this.clear()
  }

  clear(): void {
    const { gl } = this.host
    this.#surface.leaveDrawRegion()
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer!.handle)
    gl.clearColor(1, 1, 1, 0)
    gl.clear(gl.COLOR_BUFFER_BIT)
    this.#surface.bindTarget()
    this.#context.clearRect(0, 0, ...this.#size)
    this.#canvasDirty = false
    this.#drawn()
  }

  get #everything(): Rectangle {
    return new Rectangle(0, this.#size[0], 0, this.#size[1])
  }

  #drawn(area = this.#everything): void {
    this.#framebuffer!.texture.version++
    this.#unread = this.#unread?.union(area) ?? area
    this.hull = undefined
  }

  drawPoint(attributes: PenAttributes, x: number, y: number): void {
    this.drawLine(attributes, x, y, x, y)
  }

  /** Draws between two points of the stage. */
  drawLine(attributes: PenAttributes, startX: number, startY: number, endX: number, endY: number): void {
    const { gl } = this.host
    if (gl.isContextLost()) return
    const program = this.#surface.programs.get('lineSample')
    this.#surface.enterDrawRegion(
      this.#lineRegion,
      () => this.#enter(program, this.#lineGeometry, orthographic(0, this.#size[0], 0, this.#size[1])),
      () => this.#exit(),
    )
    const [centerX, centerY] = this.rotationCenter
    const x0 = centerX + startX
    const y0 = centerY - startY
    const x1 = centerX + endX
    const y1 = centerY - endY
    const diameter = attributes.diameter || 1
    const length = Math.hypot(Math.abs(x1 - x0) - 0.001, Math.abs(y1 - y0) - 0.001)
    const angle = Math.atan2(y0 - y1, x0 - x1) - Math.PI / 2
    const across = diameter + 1
    const along = length + diameter
    program.set({
      u_positionScalar: 0.50001 - diameter / 2 / (length + diameter),
      u_capScale: diameter,
      u_aliasAmount: 1,
      u_lineColor: new Float32Array(attributes.color4f ?? [0, 0, 1, 1]),
      u_modelMatrix: affine(
        Math.cos(angle) * across,
        Math.sin(angle) * across,
        -Math.sin(angle) * along,
        Math.cos(angle) * along,
        (x0 + x1) / 2 - 0.5,
        (y0 + y1) / 2 + 0.5,
      ),
    })
    gl.drawArrays(gl.TRIANGLES, 0, lineGeometry.length)
    const reach = diameter / 2 + edgeWidth
    this.#drawn(
      new Rectangle(
        Math.min(x0, x1) - reach,
        Math.max(x0, x1) + reach,
        Math.min(y0, y1) - reach,
        Math.max(y0, y1) + reach,
      ),
    )
  }

  /** Draws a picture with its top-left corner at a point of the stage. */
  drawStamp(picture: CanvasImageSource, x: number, y: number): void {
    const [centerX, centerY] = this.rotationCenter
    this.#context.drawImage(picture, centerX + x, centerY - y)
    this.#canvasDirty = true
    this.#drawn()
  }

  /** Copies a texture of the layer's size, in straight colours, with its top-left corner at a stage point. */
  drawTexture(texture: Texture, left: number, top: number): void {
    this.#flushCanvas()
    this.#copy(texture, alphaKind.straight, left, top)
  }

  /** Brings the pictures that collected on the canvas into the framebuffer. */
  #flushCanvas(): void {
    if (!this.#canvasDirty) return
    this.#canvasDirty = false
    uploadPicture(this.host.gl, this.#canvas, this.#canvasTexture)
    this.#context.clearRect(0, 0, ...this.#size)
    this.#copy(this.#canvasTexture!, alphaKind.premultiplied, -this.#size[0] / 2, this.#size[1] / 2)
  }

  #copy(texture: Texture, kind: number, left: number, top: number): void {
    const { gl } = this.host
    if (gl.isContextLost()) return
    const [width, height] = this.#size
    const program = this.#surface.programs.get('stamp')
    this.#surface.enterDrawRegion(
      this.#copyRegion,
      // Mirrored across like the quad's texture coordinates, and with the top in the first row.
      () => this.#enter(program, undefined, orthographic(width / 2, -width / 2, -height / 2, height / 2)),
      () => this.#exit(),
    )
    program.set({
      u_skin: texture,
      u_alphaKind: kind,
      u_modelMatrix: affine(width, 0, 0, height, -left - width / 2, -top + height / 2),
    })
    setNearest(gl, texture, true)
    gl.drawArrays(gl.TRIANGLES, 0, 6)
    this.#drawn()
  }

  #enter(program: Program, geometry: WebGLBuffer | undefined, projection: Float32Array): void {
    const { gl } = this.host
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer!.handle)
    gl.blendFuncSeparate(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE_MINUS_SRC_ALPHA)
    gl.viewport(0, 0, ...this.#size)
    program.use()
    this.#surface.bindGeometry(geometry)
    program.set({ u_projectionMatrix: projection, u_fudge: 0 })
  }

  #exit(): void {
    this.#surface.setNormalBlending()
    this.#surface.bindTarget()
  }

  override getTexture(): Texture | undefined {
    this.#flushCanvas()
    return this.#framebuffer?.texture
  }

  override updateSilhouette(): void {
    this.#flushCanvas()
    const unread = this.#unread?.intersection(this.#everything).snapOutwards()
    this.#unread = undefined
    if (!unread || unread.isEmpty || !this.#framebuffer) return
    const { gl } = this.host
    // The first row is that of the smallest number here.
    const { left, bottom: top, width, height } = unread
    this.#surface.leaveDrawRegion()
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer.handle)
    const pixels = readPixels(gl, width, height, left, top)
    this.#surface.bindTarget()
    takeOffWhite(pixels)
    if (width === this.#size[0] && height === this.#size[1]) this.silhouette.setPixels(pixels, width, height)
    else this.silhouette.setPart(pixels, left, top, width)
  }

  #deletePictures(): void {
    const { gl } = this.host
    if (this.#canvasTexture) gl.deleteTexture(this.#canvasTexture.handle)
    if (this.#framebuffer) deleteFramebuffer(gl, this.#framebuffer)
    this.#canvasTexture = undefined
    this.#framebuffer = undefined
  }

  override dispose(): void {
    this.#stopListening()
    this.#surface.leaveDrawRegion()
    this.#deletePictures()
    this.host.gl.deleteBuffer(this.#lineGeometry)
    super.dispose()
  }
}

/** From colours over white to straight ones, in place. */
function takeOffWhite(pixels: Uint8ClampedArray): void {
  for (let index = 0; index < pixels.length; index += 4) {
    const alpha = pixels[index + 3]!
    if (alpha === 255) continue
    for (let channel = index; channel < index + 3; channel++)
      pixels[channel] = alpha ? (255 * (pixels[channel]! - 255 + alpha)) / alpha : 0
  }
}
