import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { captureEvent } from '../mirror/capture'
import { type IdeLoadResult, idePage } from '../page'
import type { Product } from '../product'
import type { Endpoints } from '../server/addresses'
import { createIdeApi, type IdeApi } from '../server/ide-api'
import { createIdeHttp, type IdeHttp } from '../server/ide-http'
import { getQueryVariable } from '../start/address'
import { isDev } from '../start/environment'
import { startLocales } from '../store/locales'
import type { Sample } from '../store/project'
import { setControlState } from '../store/stage-control'
import { createIdeStore, type IdeStore } from '../store/store'
import { Layers } from './layers'
import { createProjectLoad } from './load-new-project'
import { createOpenWork, type OpenWork } from './open-work'
import { type Edits, followEdits } from './unsaved-edits'

/** What every screen of the IDE works with. One for the page's whole life; it knows no screen itself. */
export interface IdeSession {
  readonly product: Product
  readonly endpoints: Endpoints
  readonly vm: VirtualMachine
  readonly store: IdeStore
  readonly http: IdeHttp
  readonly api: IdeApi
  readonly layers: Layers
  readonly openWork: OpenWork
  readonly edits: Edits
  /** The homework that the page was opened for, or "". */
  readonly homeworkId: string
  /** Shows or hides the loading layer, which keeps the student from starting anything else. */
  handleLoading(visible: boolean, text?: string): void
  /**
   * Opens a project file in place of the open project. `id` is its work's id on the service; without one the next
   * save makes a new work. `file` is what the service has of that work, if not the same.
   */
  loadNewProject(url: string, sample?: Sample | null, id?: string, file?: string): Promise<void>
  /** Starts the program, here and in a mirroring host. */
  greenFlag(): void
  /** Stops the program, here and in a mirroring host. */
  stopAll(): void
  /** Tells the host how opening the page's first project went. */
  report(result: IdeLoadResult): void
}

export function createSession(product: Product, report: (result: IdeLoadResult) => void): IdeSession {
  const endpoints = product.endpoints(isDev)
  const http = createIdeHttp(endpoints, product.version)
  const api = createIdeApi(http, endpoints.integralsUrl, isDev && product.hasDevelopmentPaths)
  const vm = product.createVm(endpoints)
  vm.ideVersion = product.version
  const store = createIdeStore(product.slices, {
    locales: startLocales(product.messages, navigator.language, location.search),
    scratchGui: { ...product.sliceStart, vm },
    api,
  })
  idePage.store = store
  const layers = new Layers()
  const openWork = createOpenWork(store, () => vm.runtime.getCloudVarManager().declareVariables())
  return {
    product,
    endpoints,
    vm,
    store,
    http,
    api,
    layers,
    openWork,
    edits: followEdits(vm),
    homeworkId: getQueryVariable('homeworkId'),
    report,
    handleLoading: layers.handleLoading,
    loadNewProject: createProjectLoad({ vm, store, openWork, handleLoading: layers.handleOpening }),
    greenFlag() {
      // The host starts at the same time, not after a long first step.
      captureEvent(vm, null, { eventType: 'updateGui', data: { vmRun: true } })
      vm.greenFlag()
      store.dispatch(setControlState(true))
    },
    stopAll() {
      captureEvent(vm, null, { eventType: 'updateGui', data: { vmRun: false } })
      vm.stopAll()
    },
  }
}
