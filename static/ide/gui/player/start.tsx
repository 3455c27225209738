import { createRoot } from 'react-dom/client'
import { guardSecondPress } from '#common/second-press'
import '../kit/theme.css'
import { PlayerPage } from './PlayerPage'
import { playerVm } from './player-vm'

guardSecondPress()
const vm = playerVm()

// Hosts of the page steer it through the program model.
Object.assign(globalThis, { vm })

createRoot(document.getElementById('app')!).render(<PlayerPage vm={vm} />)
