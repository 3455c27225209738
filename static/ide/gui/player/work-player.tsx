import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import type { WorkPlayer } from '#common/school/work-player'
import { guardSecondPress } from '#common/second-press'
import { idePage } from '../page'
import { setUserInfo } from '../session/student'
import '../kit/theme.css'
import { playerVm } from './player-vm'
import { WorkStage } from './WorkStage'

// A frame of another page, which steers it.
guardSecondPress()
const vm = playerVm()
const tavoPlayer: WorkPlayer = {
  setUserInfo(user) {
    idePage.userInfo = { nickname: user?.nickname ?? '', user_id: user?.id ?? '', name: '', token: '' }
    setUserInfo(vm, idePage.userInfo)
  },
  loadProject(address, id) {
    idePage.projectInfo = { projectId: String(id ?? '') }
    return vm.downloadProjectId(address)
  },
  play: () => vm.greenFlag(),
  stop: () => vm.stopAll(),
  onStop: listener => void vm.on('PROJECT_STOP_ALL', listener),
}

// The stage must be there before the page counts as loaded: the host opens the work then.
flushSync(() => createRoot(document.getElementById('app')!).render(<WorkStage vm={vm} />))
Object.assign(globalThis, { tavoPlayer })
