import type { ComponentType } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import type { MirroredState } from './mirror/follow-gui-state'
import type { Endpoints } from './server/addresses'
import type { IdeSession } from './session/session'
import type { Catalogue } from './store/locales'
import type { Reducers } from './store/store'
import type { WorkFormat } from './works/work-format'

/** All that differs between the editors which share this code. Nothing else asks which one it is. */
export interface Product {
  version: string
  logSource: string
  /** Joins every log record, beside what all products send. */
  logDefaults: object
  endpoints(isDev: boolean): Endpoints
  /** The development servers answer it under paths of their own. */
  hasDevelopmentPaths: boolean
  createVm(endpoints: Endpoints): VirtualMachine
  slices: Reducers
  /** Start values of slices that differ from the slice's own. */
  sliceStart: object
  messages: Catalogue
  Layout: ComponentType
  /** What a watching host sees of the screen. */
  mirroredState: MirroredState
  /** Joins the VM with what the screens share; hands back the end of it. */
  connect?(session: IdeSession): () => void
  /** How its works are kept, on the service and on the student's computer. */
  works: WorkFormat
  /** Names of the functions that the tablet app gets. */
  tabletExports: readonly string[]
  /**
   * Whether hosts are told of each outcome of opening the first project; else only that one is open, or that even the
   * default project cannot be opened.
   */
  reportsResult: boolean
  /** A message can also be answered by Escape, or by a click beside it. */
  escapeAnswersAlert: boolean
  hasConfirm: boolean
}
