import { createRoot } from 'react-dom/client'
import { deployment } from '#common/deployment'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { createAssetStore } from '../assets/ide-asset-store'
import { listenToKeyboard } from '../session/keyboard'
import '../kit/theme.css'
import { PlayerPage } from './PlayerPage'

const vm = new VirtualMachine()
vm.attachStorage(createAssetStore(`${deployment().assetsOrigin}/assets`))
vm.setCompatibilityMode(true)
listenToKeyboard(vm)

// Hosts of the page steer it through the program model.
Object.assign(globalThis, { vm })

createRoot(document.getElementById('app')!).render(<PlayerPage vm={vm} />)
