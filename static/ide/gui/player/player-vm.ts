import { VirtualMachine } from '#ide/vm/virtual-machine'
import { createAssetStore } from '../assets/ide-asset-store'
import { blockEndpoints } from '../server/addresses'
import { listenToKeyboard } from '../session/keyboard'
import { CameraProvider } from '../stage/camera'
import { isDev } from '../start/environment'
import { loadMap } from '../start/load-map'
import { startAudio } from '../start/start-audio'

/** A VM for a page that only runs works: it reaches what they use, is heard, and hears the keys. */
export function playerVm(): VirtualMachine {
  const vm = new VirtualMachine()
  const { assetsBase, webSocket } = blockEndpoints(isDev)
  vm.attachStorage(createAssetStore(assetsBase))
  vm.setWebsocketHost(webSocket)
  loadMap()
  vm.attachAudioEngine(startAudio())
  vm.setVideoProvider(new CameraProvider())
  // Nobody is signed in, as the service wants it of those who speak.
  vm.runtime.on('SPEECH', isListening => isListening && vm.runtime.emit('TEXT', ''))
  vm.setCompatibilityMode(true)
  listenToKeyboard(vm)
  return vm
}
