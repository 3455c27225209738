import { whenIdle } from '#common/when-idle'
import type { RenderWebGL } from '#ide/render/renderer'
import type { IdeSession } from '../session/session'
import { sizeRenderer, stageRenderer } from '../stage/stage-renderer'
import { webGlSupported } from '../stage/web-gl'

/**
 * The picture of a project that is not open: a machine of its own opens it, out of sight, and never runs it. What makes
 * the page stand still waits until it has nothing else to do.
 */
export async function closedCover({ product, endpoints }: IdeSession, file: Blob): Promise<Blob | undefined> {
  if (!webGlSupported()) return undefined
  await pause()
  const vm = product.createVm(endpoints)
  const renderer = stageRenderer(vm)
  try {
    vm.setStageChangeLisenner(([width, height]) => sizeRenderer(renderer, width, height))
    // The file may come from the page around the frame, and so would its buffer.
    await vm.loadProject(new Uint8Array(await file.arrayBuffer()))
    await untilDrawn(renderer)
    const picture = vm.keepProjectCover()
    await pause()
    return await picture?.()
  } finally {
    // A page can have only a few of them.
    renderer.gl.getExtension('WEBGL_lose_context')?.loseContext()
  }
}

const pause = () => new Promise<void>(done => whenIdle(done, 10_000))

/** Milliseconds until a picture that has not come is left out. */
const patience = 5000

/** The pictures of costumes come one by one. */
async function untilDrawn({ drawList, _allDrawables }: RenderWebGL): Promise<void> {
  const end = performance.now() + patience
  const isMissing = (id: number) => {
    const skin = _allDrawables[id]?.skin
    return skin?.size.every(side => side > 0) && !skin.getTexture()
  }
  while (drawList.some(isMissing) && performance.now() < end) await new Promise(done => setTimeout(done, 50))
}
