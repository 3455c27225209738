import type { UnknownAction } from '@reduxjs/toolkit'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { action } from './action'

export const setVM = action('scratch-gui/vm/SET_VM', (vm: VirtualMachine) => ({ vm }))

/** The page's one VM; the store is made with it. */
export function vm(state: VirtualMachine | null = null, action: UnknownAction): VirtualMachine | null {
  return setVM.match(action) ? action.payload.vm : state
}
