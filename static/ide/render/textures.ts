/** What the renderer needs of WebGL for pictures: textures and off-screen framebuffers. */
export interface Texture {
  readonly handle: WebGLTexture
  /** How it is filtered now. */
  nearest: boolean
  /** Counts the pictures that it has held. */
  version: number
}

export interface Framebuffer {
  readonly handle: WebGLFramebuffer
  readonly texture: Texture
  readonly width: number
  readonly height: number
  readonly depthStencil?: WebGLRenderbuffer
}

/** Anything with pixels. */
export type Picture =
  HTMLImageElement | HTMLCanvasElement | HTMLVideoElement | OffscreenCanvas | ImageBitmap | ImageData

/** Longest side in pixels that a picture keeps: no stage shows more, and a small file can hold far more. */
export const longestSide = 4096

/** A picture whose pixels nobody changes. */
export type StillPicture = HTMLImageElement | HTMLCanvasElement | ImageBitmap

export function pictureSize(picture: Picture): [number, number] {
  if (picture instanceof HTMLImageElement) return [picture.naturalWidth, picture.naturalHeight]
  if (picture instanceof HTMLVideoElement) return [picture.videoWidth, picture.videoHeight]
  return [picture.width, picture.height]
}

export function makeCanvas(width: number, height: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return [canvas, canvas.getContext('2d', { willReadFrequently: true })!]
}

/** Filters the texture, which must be bound, by the nearest texel or by the four around a point. */
export function setNearest(gl: WebGLRenderingContext, texture: Texture, nearest: boolean): void {
  if (texture.nearest === nearest) return
  texture.nearest = nearest
  const filter = nearest ? gl.NEAREST : gl.LINEAR
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter)
}

function makeTexture(gl: WebGLRenderingContext): Texture {
  const texture = { handle: gl.createTexture(), nearest: false, version: 0 }
  gl.bindTexture(gl.TEXTURE_2D, texture.handle)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE)
  setNearest(gl, texture, true)
  return texture
}

/** Uploads a picture, first row on top, colours premultiplied: straight ones get dark rims when filtered. */
export function uploadPicture(
  gl: WebGLRenderingContext,
  picture: Picture,
  texture = makeTexture(gl),
): Texture {
  gl.bindTexture(gl.TEXTURE_2D, texture.handle)
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true)
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture)
  texture.version++
  return texture
}

/** A framebuffer that is left bound. Give it a depth-stencil attachment for masked drawing. */
export function makeFramebuffer(
  gl: WebGLRenderingContext,
  width: number,
  height: number,
  withStencil: boolean,
): Framebuffer {
  const texture = makeTexture(gl)
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null)
  const handle = gl.createFramebuffer()
  gl.bindFramebuffer(gl.FRAMEBUFFER, handle)
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture.handle, 0)
  if (!withStencil) return { handle, texture, width, height }
  const depthStencil = gl.createRenderbuffer()
  gl.bindRenderbuffer(gl.RENDERBUFFER, depthStencil)
  gl.renderbufferStorage(gl.RENDERBUFFER, gl.DEPTH_STENCIL, width, height)
  gl.framebufferRenderbuffer(gl.FRAMEBUFFER, gl.DEPTH_STENCIL_ATTACHMENT, gl.RENDERBUFFER, depthStencil)
  return { handle, texture, width, height, depthStencil }
}

export function deleteFramebuffer(gl: WebGLRenderingContext, framebuffer: Framebuffer): void {
  gl.deleteFramebuffer(framebuffer.handle)
  gl.deleteTexture(framebuffer.texture.handle)
  if (framebuffer.depthStencil) gl.deleteRenderbuffer(framebuffer.depthStencil)
}

/** RGBA bytes of the bound framebuffer, by default from its first row on. */
export function readPixels(
  gl: WebGLRenderingContext,
  width: number,
  height: number,
  left = 0,
  top = 0,
): Uint8ClampedArray {
  const bytes = new Uint8Array(width * height * 4)
  gl.readPixels(left, top, width, height, gl.RGBA, gl.UNSIGNED_BYTE, bytes)
  return new Uint8ClampedArray(bytes.buffer)
}
