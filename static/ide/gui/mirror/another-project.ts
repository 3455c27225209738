import { blob2base64 } from '#common/data-address'
import { nextTurn } from '#common/next-turn'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { errorText, logFailure } from '../log'
import { idePage } from '../page'
import { forgetWaiting, isCapturing } from './capture'
import { dropWaiting } from './in-turn'

/** Whoever mirrors this page fetches the project itself. */
export function tellAddress(url: string): void {
  if (!isCapturing()) return
  idePage.tavoIde?.listenerList?.synNewProjectLisener?.({ projectUrl: url })
  idePage.tavomi?.UIManager?.synNewProjectLisener?.(url)
}

let last: Promise<unknown> = Promise.resolve()

/** Resolves when the project that is being opened is there, or has failed. */
export const hasOpened = (): Promise<unknown> => last

/** What is still to be sent or repeated of the open project has no place in the one that is being opened. */
export async function forgetOpenOne(opening: Promise<void>): Promise<void> {
  // By then the next one may begin.
  last = opening.then(nextTurn, nextTurn)
  forgetWaiting()
  dropWaiting(opening)
  await opening
}

/** Opens a project that has no address; whoever mirrors this page gets it as a file. */
export async function openAndHandOver(vm: VirtualMachine, opening: Promise<void>): Promise<void> {
  await forgetOpenOne(opening)
  if (!isCapturing()) return
  try {
    const projectData = await vm.saveProjectSb3({ auto: true })
    idePage.tavoIde?.listenerList?.synNewProjectLisener?.({ projectData })
    idePage.tavomi?.UIManager?.synNewProjectLisener?.(await blob2base64(projectData))
  } catch (error) {
    logFailure('hand_over_project', ['capture'], errorText(error))
  }
}
