/*
 * Puts the block IDE together as one `Product` value, which holds its settings, store slices,
 * texts, layout and work format beside two functions. `createVm` builds a virtual machine and
 * attaches its assets and audio before handing it over. `connect` works on a session that already
 * has a VM and a store, and ties the stage and the VM's events to it.
 */
import { makeToolboxXml } from '#ide/blocks/palette-contents'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { createAssetStore } from './assets/ide-asset-store'
import { GuiLayout } from './layout/GuiLayout'
import { catalogue } from './messages/catalogue'
import { mirroredState } from './mirror/gui-state'
import type { Product } from './product'
import { blockEndpoints } from './server/addresses'
import { endAll } from './session/end-all'
import { followVm } from './session/vm-events'
import { startStage } from './stage/start-stage'
import { loadMap } from './start/load-map'
import { startAudio } from './start/start-audio'
import { slices } from './store/slices'
import { blockWorks } from './works/work-format'

export const blockIde: Product = {
  version: '3.37.1.472',
  logSource: 'scratch-ide',
  logDefaults: { user_agent: navigator.userAgent },
  endpoints: blockEndpoints,
  hasDevelopmentPaths: true,
  // The asset store already holds the built-in assets when it is attached, so the default project
  // needs no request.
  createVm({ assetsBase }) {
    const vm = new VirtualMachine()
    vm.attachStorage(createAssetStore(assetsBase))
    vm.attachAudioEngine(startAudio())
    return vm
  },
  slices,
  sliceStart: { toolbox: { toolboxXML: makeToolboxXml(true) } },
  messages: catalogue,
  Layout: GuiLayout,
  mirroredState,
  // Only the stage and the VM's followers go into `endAll`; the result of `loadMap` is neither
  // awaited nor kept.
  connect(session) {
    loadMap()
    return endAll([startStage(session.vm, session.store), followVm(session)])
  },
  works: blockWorks,
  tabletExports: [
    'exportProject',
    'exportProjectCover',
    'exportSaveProjectOnProgress',
    'exportIdeVersion',
    'exportStartCapture',
    'exportStopCapture',
    'exportSetCaptureInterval',
    'exportSynCaptureEvent',
    'exportCacheProject',
    'exportloadCachedProject',
    'exportloadProjectData',
  ],
  reportsResult: true,
  escapeAnswersAlert: true,
  hasConfirm: true,
}
