import { RenderWebGL } from '#ide/render/renderer'
import { record } from '../log'
import { hostPage, idePage } from '../page'

let supported: boolean | undefined
let asked: HTMLCanvasElement | undefined

/** Whether the stage can be drawn; asked of the browser once, and never revised. */
export function webGlSupported(): boolean {
  supported ??= check()
  return supported
}

/** A canvas for a stage. The first one is that which was asked for WebGL: another would cost the page some time. */
export function stageCanvas(): HTMLCanvasElement {
  const canvas = asked ?? document.createElement('canvas')
  asked = undefined
  return canvas
}

const reloadedKey = 'reloadedForWebGl'

function check(): boolean {
  const canvas = document.createElement('canvas')
  const plain = RenderWebGL.isSupported(canvas)
  if (plain) asked = canvas
  const context = (name: string) =>
    Boolean(document.createElement('canvas').getContext(name, { failIfMajorPerformanceCaveat: true }))
  const info = (message: string) => idePage.tracker?.info(record('webgl_info', ['information'], message))
  // Only for the log, and asking takes its time.
  setTimeout(
    () =>
      info(
        `webgl: ${context('webgl')}; experimental-webgl: ${context('experimental-webgl')}; webgl with caveat: ${plain}`,
      ),
    5000,
  )
  if (!plain) reloadOnce(info)
  return plain
}

/** A window whose graphics were ready only later gets a second chance, once. */
function reloadOnce(info: (message: string) => void) {
  const { webgl, webgl2 } = hostPage._supportWebGl?.() ?? {}
  if ((webgl !== 'enabled' && webgl2 !== 'enabled') || sessionStorage.getItem(reloadedKey)) return
  sessionStorage.setItem(reloadedKey, '1')
  info('webgl enabled, but not support renderer, reload again')
  hostPage._reload?.()
}
