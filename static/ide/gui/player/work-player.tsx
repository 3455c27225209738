import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import type { WorkPlayer } from '#common/school/work-player'
import { setUserInfo } from '../session/profile'
import '../kit/theme.css'
import { playerVm } from './player-vm'
import { WorkStage } from './WorkStage'

// A frame of another page, which steers it.
const vm = playerVm()
const tavoPlayer: WorkPlayer = {
  setUserInfo: user => setUserInfo(vm, user ?? undefined),
  loadProject: address => vm.downloadProjectId(address),
  play: () => vm.greenFlag(),
  stop: () => vm.stopAll(),
}

// The stage must be there before the page counts as loaded: the host opens the work then.
flushSync(() => createRoot(document.getElementById('app')!).render(<WorkStage vm={vm} />))
Object.assign(globalThis, { tavoPlayer })
