/*
 * Measures the stage renderer against bare reference work in the same browser page and reports two
 * ratios with their limits. `bench` opens the page and runs the two measuring functions in it, one
 * after the other; each times both sides in turn, so that a slow moment of the machine hits both,
 * and returns plain lists from which `bench` divides the medians. As the measuring functions run
 * inside the page, they can use only their own contents and the page's globals such as `stage`.
 */
import { closeSharedBrowser, sharedBrowser } from '#test/harness/browser'
import type { StagePage } from './pages/stage-renderer'

declare const stage: StagePage

/** A frame of 500 moved sprites beside the bare drawing of the same quads, in ms. */
function measureFrames(): { ours: number[]; bare: number[] } {
  const { renderer, place, paint, scene } = stage
  const { gl } = renderer
  for (const id of Object.values(scene)) renderer.updateDrawableProperties(id, { visible: false })
  const pictures = Array.from({ length: 20 }, (_, index) =>
    paint(32, 32, context => {
      context.fillStyle = `hsl(${index * 18} 80% 50%)`
      context.arc(16, 16, 15, 0, 7)
      context.fill()
    }),
  )
  const skins = pictures.map(picture => renderer.createBitmapSkin(picture))
  // The 500 sprites share 20 skins, and each fifth one, 100 in all, has a colour effect, which the
  // bare drawing does without.
  const sprites = Array.from({ length: 500 }, (_, index) =>
    place('sprite', skins[index % 20]!, index % 5 ? {} : { color: 40 }),
  )
  // Depends on nothing but index and frame, so both sides draw at the same places. x stays within
  // -220 and 219 and y within -160 and 159, which keeps pictures of 32 pixels inside the stage;
  // sprite 1 starts at -183, -107.
  const positionOf = (index: number, frame: number): [number, number] => [
    ((index * 37 + frame) % 440) - 220,
    ((index * 53 + frame) % 320) - 160,
  ]

  const program = gl.createProgram()
  for (const [type, source] of [
    [
      gl.VERTEX_SHADER,
      'attribute vec4 vertex; uniform mat3 matrix; varying vec2 point; void main() { point = vertex.zw; gl_Position = vec4((matrix * vec3(vertex.xy, 1.0)).xy, 0.0, 1.0); }',
    ],
    [
      gl.FRAGMENT_SHADER,
      'precision highp float; varying vec2 point; uniform sampler2D skin; void main() { gl_FragColor = texture2D(skin, point); }',
    ],
  ] as const) {
    const shader = gl.createShader(type)!
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
  }
  // Has an effect only if it comes before the linking, and `drawBare` relies on location 0.
  gl.bindAttribLocation(program, 0, 'vertex')
  gl.linkProgram(program)
  const matrixLocation = gl.getUniformLocation(program, 'matrix')
  const quad = gl.createBuffer()
  gl.bindBuffer(gl.ARRAY_BUFFER, quad)
  const corners = [
    [0, 0],
    [1, 0],
    [0, 1],
    [0, 1],
    [1, 0],
    [1, 1],
  ]
  const vertices = corners.flatMap(([u, v]) => [u! - 0.5, 0.5 - v!, u!, v!])
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array(vertices), gl.STATIC_DRAW)
  const textures = skins.map(id => renderer._allSkins[id]!.getTexture()!.handle)
  // In the column order of WebGL: the scale of 32 / 240 makes the unit quad 32 units wide on a
  // stage of 480, and elements 6 and 7 receive the place of each quad.
  const matrix = new Float32Array([32 / 240, 0, 0, 0, 32 / 180, 0, 0, 0, 1])

  const drawBare = (frame: number) => {
    gl.clear(gl.COLOR_BUFFER_BIT)
    // The renderer has drawn in between, so program, buffer and attribute are set again in each
    // frame.
    gl.useProgram(program)
    gl.bindBuffer(gl.ARRAY_BUFFER, quad)
    gl.vertexAttribPointer(0, 4, gl.FLOAT, false, 16, 0)
    for (let index = 0; index < 500; index++) {
      const [x, y] = positionOf(index, frame)
      matrix[6] = x / 240
      matrix[7] = y / 180
      gl.bindTexture(gl.TEXTURE_2D, textures[index % 20]!)
      gl.uniformMatrix3fv(matrixLocation, false, matrix)
      gl.drawArrays(gl.TRIANGLES, 0, 6)
    }
  }
  const drawOurs = (frame: number) => {
    sprites.forEach((id, index) => {
      renderer.updateDrawableProperties(id, { position: positionOf(index, frame) })
    })
    renderer.draw()
  }
  const pixel = new Uint8Array(4)
  const time = (draw: (frame: number) => void, frame: number) => {
    const start = performance.now()
    draw(frame)
    // Waits until all of it is drawn.
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
    return performance.now() - start
  }
  const times = { ours: [] as number[], bare: [] as number[] }
  for (let frame = 0; frame < 120; frame++) {
    const ours = time(drawOurs, frame)
    const bare = time(drawBare, frame)
    // The first 20 of 120 frames only warm up, so 100 times are kept.
    if (frame < 20) continue
    times.ours.push(ours)
    times.bare.push(bare)
  }
  return times
}

/** Two interlocking costumes that never touch beside a loop over both alpha planes, in ms. */
function measureTouching(): { ours: number[]; bare: number[] } {
  const { renderer, place, paint } = stage
  // The first comb fills the columns 0 to 9, 20 to 29 and so on, the second those between. Their
  // boxes overlap almost wholly, so no comparison of boxes can settle the answer.
  const combs = [0, 10].map(offset =>
    paint(100, 100, context => {
      for (let x = offset; x < 100; x += 20) context.fillRect(x, 0, 10, 100)
    }),
  )
  const [first, second] = combs.map(comb => place('sprite', renderer.createBitmapSkin(comb)))
  const planes = combs.map(comb =>
    comb
      .getContext('2d')!
      .getImageData(0, 0, 100, 100)
      .data.filter((_, index) => index % 4 === 3),
  )
  // Without a common pixel the loop runs over all 10 000 places, its longest case.
  const overlap = (planes: ArrayLike<number>[]) => {
    const [one, other] = planes as [ArrayLike<number>, ArrayLike<number>]
    for (let index = 0; index < one.length; index++) if (one[index]! > 0 && other[index]! > 0) return true
    return false
  }
  // The page's clock is coarse: each measurement must last some milliseconds.
  const time = (rounds: number, test: () => boolean) => {
    const start = performance.now()
    for (let round = 0; round < rounds; round++) if (test()) throw new Error('They must not touch')
    return (performance.now() - start) / rounds
  }
  const times = { ours: [] as number[], bare: [] as number[] }
  for (let run = 0; run < 60; run++) {
    const ours = time(50, () => renderer.isTouchingDrawables(first!, [second!]))
    const bare = time(1000, () => overlap(planes))
    if (run < 10) continue
    times.ours.push(ours)
    times.bare.push(bare)
  }
  return times
}

/**
 * Of 100 values it takes the one at index 50 after sorting a copy, which a few slow frames hardly
 * move.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

export default async function bench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/stage-renderer.html', { waitUntil: 'load' })
  await page.evaluate(() => stage.loaded())
  const frames = await page.evaluate(measureFrames)
  const touching = await page.evaluate(measureTouching)
  await closeSharedBrowser()
  return [
    {
      name: 'a frame of 500 moved sprites, against drawing the bare quads',
      ratio: median(frames.ours) / median(frames.bare),
      limit: 1.5,
    },
    {
      name: 'two costumes that do not touch, against a loop over their pixels',
      ratio: median(touching.ours) / median(touching.bare),
      limit: 20,
    },
  ]
}
