import { record } from '../log'
import { hostPage, idePage } from '../page'

let supported: boolean | undefined

/** Whether the stage can be drawn; asked of the browser once, and never revised. */
export function webGlSupported(): boolean {
  supported ??= check()
  return supported
}

const reloadedKey = 'reloadedForWebGl'

function check(): boolean {
  const context = (name: string, failIfMajorPerformanceCaveat = false) =>
    Boolean(document.createElement('canvas').getContext(name, { failIfMajorPerformanceCaveat }))
  const plain = context('webgl')
  const info = (message: string) => idePage.tracker?.info(record('webgl_info', ['information'], message))
  // Only for the log, and asking takes its time.
  setTimeout(
    () =>
      info(
        `webgl: ${context('webgl', true)}; experimental-webgl: ${context('experimental-webgl', true)}; webgl with caveat: ${plain}`,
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
