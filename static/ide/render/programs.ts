import { colorEffects, effectsIn } from './effects'
import { type DrawMode, drawModes, fragmentShader, vertexShader } from './shaders'
import type { Texture } from './textures'

export type Uniforms = Readonly<Record<string, number | Float32Array | Texture | undefined>>

interface ActiveUniform {
  name: string
  type: number
  location: WebGLUniformLocation | null
}

/** Where each vertex attribute stands in every program. */
export const positionAttribute = 0
export const texCoordAttribute = 1

export class Program {
  readonly #gl: WebGLRenderingContext
  readonly #handle: WebGLProgram
  #uniforms?: ActiveUniform[]

  /** Only begins the work: the graphics card compiles beside the page, which waits at the first use. */
  constructor(gl: WebGLRenderingContext, defines: string[]) {
    this.#gl = gl
    const header = defines.map(name => `#define ${name}\n`).join('')
    this.#handle = gl.createProgram()
    gl.attachShader(this.#handle, compile(gl, gl.VERTEX_SHADER, header + vertexShader))
    gl.attachShader(this.#handle, compile(gl, gl.FRAGMENT_SHADER, header + fragmentShader))
    gl.bindAttribLocation(this.#handle, positionAttribute, 'a_position')
    gl.bindAttribLocation(this.#handle, texCoordAttribute, 'a_texCoord')
    gl.linkProgram(this.#handle)
  }

  #findUniforms(): ActiveUniform[] {
    const gl = this.#gl
    const program = this.#handle
    if (!gl.getProgramParameter(program, gl.LINK_STATUS) && !gl.isContextLost()) {
      const logs = gl.getAttachedShaders(program)!.map(shader => gl.getShaderInfoLog(shader))
      throw new Error(`Shader program does not link: ${[gl.getProgramInfoLog(program), ...logs].join(' ')}`)
    }
    return Array.from({ length: gl.getProgramParameter(program, gl.ACTIVE_UNIFORMS) ?? 0 }, (_, index) => {
      const { name, type } = gl.getActiveUniform(program, index)!
      return { name, type, location: gl.getUniformLocation(program, name) }
    })
  }

  use(): void {
    this.#uniforms ??= this.#findUniforms()
    this.#gl.useProgram(this.#handle)
  }

  /** Sets each uniform from the first of the records that has it; one that none has keeps its value. */
  set(first: Uniforms, second?: Uniforms, third?: Uniforms): void {
    const gl = this.#gl
    for (const { name, type, location } of this.#uniforms!) {
      const value = first[name] ?? second?.[name] ?? third?.[name]
      if (value === undefined) continue
      if (type === gl.FLOAT) gl.uniform1f(location, value as number)
      else if (type === gl.FLOAT_MAT3) gl.uniformMatrix3fv(location, false, value as Float32Array)
      else if (type === gl.FLOAT_VEC2) gl.uniform2fv(location, value as Float32Array)
      else if (type === gl.FLOAT_VEC3) gl.uniform3fv(location, value as Float32Array)
      else if (type === gl.FLOAT_VEC4) gl.uniform4fv(location, value as Float32Array)
      // Every program reads its one texture from the first unit.
      else gl.bindTexture(gl.TEXTURE_2D, (value as Texture).handle)
    }
  }
}

function compile(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)!
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  return shader
}

/** Compiles a program for a draw mode and a set of effects when it is first needed. */
export class Programs {
  readonly #gl: WebGLRenderingContext
  readonly #programs = new Map<number, Program>()

  constructor(gl: WebGLRenderingContext) {
    this.#gl = gl
  }

  get(mode: DrawMode, effects = 0): Program {
    const key = effects * drawModes.length + drawModes.indexOf(mode)
    let program = this.#programs.get(key)
    if (!program) {
      const defines = [`MODE_${mode}`, ...effectsIn(effects).map(name => `EFFECT_${name}`)]
      if (mode === 'stamp' || mode === 'colorMask' || effects & colorEffects) defines.push('STRAIGHT')
      program = new Program(this.#gl, defines)
      this.#programs.set(key, program)
    }
    return program
  }
}
