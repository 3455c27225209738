import { record } from '../log'
import { idePage } from '../page'
import { ideSettings } from './settings'

/** Fetches the map service's script, by which programs find the device's position. Nothing waits for it. */
export function loadMap(): void {
  const { mapLoader, mapKey } = ideSettings
  if (!mapLoader) return
  idePage.amapInit = () => {
    console.log('window.amapInit')
    idePage.supportAMap = true
  }
  const query = new URLSearchParams({ v: '1.4.15', key: mapKey, callback: 'amapInit' })
  const script = document.createElement('script')
  script.async = true
  script.src = `${mapLoader}?${query}`
  script.onerror = event => {
    const failure = record('script_onerror', ['error'], `onerror: message=${event}`)
    idePage.tracker?.error({ ...failure, code: 1 })
  }
  document.head.append(script)
}
