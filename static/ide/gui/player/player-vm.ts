import { deployment } from '#common/deployment'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { createAssetStore } from '../assets/ide-asset-store'
import { listenToKeyboard } from '../session/keyboard'
import { startAudio } from '../start/start-audio'

/** A VM for a page that only runs works: it fetches their files, is heard, and hears the keys. */
export function playerVm(): VirtualMachine {
  const vm = new VirtualMachine()
  vm.attachStorage(createAssetStore(`${deployment().assetsOrigin}/assets`))
  vm.attachAudioEngine(startAudio())
  vm.setCompatibilityMode(true)
  listenToKeyboard(vm)
  return vm
}
