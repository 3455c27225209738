import type { RenderWebGL } from './renderer'

/** All that the next frame will be made of: two frames of the same contents look the same. */
export function frameContents(renderer: RenderWebGL): unknown[] {
  const { size, canvasScale, backgroundColor, stageEdges, drawList } = renderer
  const contents: unknown[] = [...size, ...backgroundColor, ...Object.values(stageEdges)]
  for (const id of drawList) {
    const drawable = renderer._allDrawables[id]!
    const { skin, scale, visible, effects } = drawable
    const texture = visible && skin?.getTexture([scale[0] * canvasScale[0], scale[1] * canvasScale[1]])
    if (!skin || !texture) continue
    drawable.update(canvasScale)
    contents.push(id, texture, texture.version, drawable.nearest, effects.enabled)
    for (const value of [...Object.values(drawable.uniforms), ...Object.values(skin.uniforms)])
      if (value instanceof Float32Array) contents.push(...value)
      else contents.push(value)
  }
  return contents
}
