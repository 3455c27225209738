/*
 * Writes the debug setting, the address's token and homework mode into the store, then connects
 * the product and starts the listeners for keys, exports, token and address. Each whole project
 * that has loaded also prepares its first save. The ends of all these are joined into the one that
 * is returned.
 */
import { followGuiState } from '../mirror/follow-gui-state'
import { getQueryVariable, isDebug } from '../start/address'
import { setIdeMode } from '../store/mode'
import { setToken } from '../store/token'
import { setDebug } from '../store/workspace'
import { endAll } from './end-all'
import { showExports } from './export-project'
import { followAddress } from './first-project'
import { listenToKeyboard } from './keyboard'
import { prepareSave } from './prepare-save'
import type { IdeSession } from './session'
import { followToken } from './student'

/** Starts the session once its screens are there to follow the VM; hands back the end of it. */
export function runSession(session: IdeSession): () => void {
  const { product, store, vm, homeworkId } = session
  // The store is filled before anything follows it, so the followers start from these values.
  store.dispatch(setDebug(isDebug()))
  const token = getQueryVariable('token')
  // Without a token in the address, the one in the store is left alone.
  if (token) store.dispatch(setToken(token))
  if (homeworkId) store.dispatch(setIdeMode(true))
  return endAll([
    product.connect?.(session),
    followGuiState(session),
    listenToKeyboard(vm),
    showExports(session),
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => wholeProject && prepareSave(session)),
    followToken(session),
    followAddress(session),
  ])
}
